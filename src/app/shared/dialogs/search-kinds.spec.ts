import { describe, expect, it } from 'vitest';
import { RptDTO } from '../../core/records/report.ts';
import { changesOf, earlierChoice } from './search-kinds.ts';

const rows = [
  { ID: 7, Description: 'Arun' },
  { ID: 3, Description: 'Meena' },
];

describe('a choice', () => {
  it.each([
    ['City', { CityIDs: '7,3', SelectedCityNames: 'Arun, Meena' }],
    ['RegisterSalesPerson', { RegisterSalesPersonIDs: '7,3', SelectedRegisterSalesPersonNames: 'Arun, Meena' }],
    ['SalesPerson', { SalesPersonUserIDs: '7,3', SelectedSalesPersonNames: 'Arun, Meena' }],
    ['Reason', { RegisterReasonIDs: '7,3', SelectedReasonNames: 'Arun, Meena' }],
    ['AccountCustom3', { SelectedAccountCustom3: 'Arun, Meena' }],
    ['BMCustom12', { SelectedBMCustom12Names: 'Arun, Meena' }],
    ['Matrix1', { Matrix1: '7,3', SelectedMatrix1Names: 'Arun, Meena' }],
    ['MatrixList', { ComboTypeIDs: '7,3', ComboType: 'Arun, Meena' }],
    ['Section', { ProductSectionIDs: '7,3', SelectedSectionNames: 'Arun, Meena', ComboID: 0 }],
    ['SMSGateway', { SelectedContractNames: 'Arun, Meena', SMSAccountID: 7 }],
    ['SomethingNew', {}],
  ])('of the kind %s is written where its callers look', (kind, expected) => {
    expect(changesOf(kind, RptDTO(), rows)).toEqual(expected);
  });

  it('of one entry also gives its id as a number; of nothing it clears what was chosen', () => {
    const single = { ...RptDTO(), SingleSelectionMode: true };
    expect(changesOf('City', single, rows.slice(1))).toEqual({ ComboID: 3, CityIDs: '3', SelectedCityNames: 'Meena' });
    expect(changesOf('City', RptDTO(), [])).toEqual({ CityIDs: '', SelectedCityNames: '' });
  });

  it.each([
    ['RegisterSalesPerson', { RegisterSalesPersonIDs: '3,7', SalesPersonUserIDs: '1' }, [3, 7]],
    ['BatchCity', { SupplierCityIDs: ' 4, 9x' }, [4, 9]],
    ['News', { ComboID: 12 }, [12]],
    ['ProjectMaster', { SalesPersonUserIDs: '3' }, []],
    ['AccountCustom3', { AccountCustom3: '5', SelectedAccountCustom3: 'No 4, No 9' }, [4, 9]],
  ])('of the kind %s is found again', (kind, record, expected) => {
    const list = [9, 1, 3, 4, 7, 12].map((ID) => ({ ID, Description: `No ${ID}` }));
    const found = earlierChoice(kind, { ...RptDTO(), ...record }, list).map((row) => row.ID);
    expect(found.sort((a, b) => a - b)).toEqual(expected);
  });

  it('of a name with commas does not bring back the names in it', () => {
    const list = ['Urgent', 'Urgent, by lorry', 'by lorry'].map((Description, n) => ({ ID: n + 1, Description }));
    const earlier = { ...RptDTO(), SelectedRemarks: 'Urgent, by lorry' };
    expect(earlierChoice('RegisterRemarks', earlier, list).map((row) => row.ID)).toEqual([2]);
  });
});
