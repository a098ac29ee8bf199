import { BusinessVerticals, isPharmacy } from '../../core/constants/vocabulary.ts';
import type { Company, PMSetup } from '../../core/records/session.ts';
import type { AppService } from '../../core/session/app-service.ts';
import { isOn } from '../../kit/data.ts';

/** Which parts of the product form a company uses. */
export function productSetup({ Company: company, PMSetup: setup }: AppService) {
  const uses = (name: keyof Company) => isOn(company[name]);
  const wants = (name: keyof PMSetup) => isOn(setup[name]);
  const pharmacy = isPharmacy(company) && !uses('IsTextTileStore');
  const everywhere = uses('ProductsApplicableInAllLocations');
  const manyLocations = (company.LocationCount ?? 0) > 1;
  const allInBatches = uses('MaintainBatchwiseForAllProducts');
  return {
    uses,
    wants,
    gst: uses('EnableGST') && uses('EnableGeneralTaxation'),
    pharmacy,
    packing: wants('EnablePacking') || pharmacy,
    /** Whether each product says for itself that it is kept in batches. */
    batchwise:
      wants('EnableBatchWiseForSelectedProducts') && !allInBatches && !isPharmacy(company) && !uses('IsTextTileStore'),
    allInBatches: allInBatches || isPharmacy(company),
    markup: wants('EnableMarginBasedSalesRate') || (wants('EnableAdvanceRateDefinitions') && wants('EnableMRP')),
    // A price that must be given can be given, whatever else is switched off.
    mrp: wants('EnableMRP') || wants('ProductMRPMandatory'),
    warehouses: uses('EnableMultipleWarehouse') && !(everywhere && manyLocations),
    locations: !everywhere && company.LocationCount !== 1,
    unitCaption: isPharmacy(company) ? 'Box Packing' : 'Unit Name',
    typedNames: !uses('DisableDynamicMasterCreation'),
    /** Products with further units keep the count of their own. */
    fixedUnits:
      (uses('EnableMultipleUnit') || uses('GrossWeightRequired')) &&
      !uses('EnableMultipleTrading') &&
      company.BusinessVertical !== BusinessVerticals.FOODGRAINS_PULSES_KIRANA,
  };
}
