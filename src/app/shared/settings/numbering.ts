import { Component } from '@angular/core';
import { VTLocDTO } from '../../core/records/voucher-type.ts';
import { whenItApplies } from '../../core/this-day.ts';
import type { Data } from '../../kit/data.ts';
import { chosen, flag, number } from '../record-screen/fields.ts';
import type { RecordField } from '../record-screen/record-kind.ts';
import { RecordPage } from '../record-screen/record-page.ts';
import { RecordScreen } from '../record-screen/record-screen.ts';

/** How the vouchers of one type are numbered at one location, and what their screen does there. */
interface Numbering {
  VTLocDTO: VTLocDTO;
  /** What stands before and behind the number, from a day on. */
  VTPSList: Data[];
}

const years = ['yyyy', 'yyyy-yyyy', 'yy-yy', 'yy', 'yyyy-yy', 'yy-yyyy'].map((year) => `<finyear_${year}>`);
const area = (path: string, caption: string): RecordField => ({ path: `VTLocDTO.${path}`, caption, editor: 'area' });
const mark = (path: string, caption: string): RecordField => flag(`VTLocDTO.${path}`, caption);
const figure = (path: string, caption: string): RecordField => number(`VTLocDTO.${path}`, caption);

/** Under GST the class of the goods decides their tax, so there are no tax codes to choose from. */
const hasTaxCodes: RecordField['shown'] = (_, { lists }) => lists?.TaxCodeCombo?.length > 0;

@Component({
  selector: 'app-voucher-settings',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class VoucherSettingsComponent {
  protected readonly screen = new RecordScreen<Numbering>({
    make: () => ({ VTLocDTO: VTLocDTO(), VTPSList: [] }),
    id: 'VTLocDTO.VoucherTypeLocationID',
    open: true,
    groups: [
      {
        columns: 5,
        fields: [
          chosen('VTLocDTO.LocationCompanyID', 'LocationCompanyCombo', 'LocationCompanyID', 'LocationsCompanies', {
            caption: 'Location',
            span: 2,
            finds: true,
            commit: (_, LocationCompanyID, screen) => {
              const entries: Data[] = screen.lists?.LocationCompanyCombo ?? [];
              const entry = entries.find((location) => location.LocationCompanyID === LocationCompanyID);
              return screen.turnTo(entry?.VoucherTypeLocationID);
            },
          }),
          mark('SetasDefault', 'Set As Default'),
          {
            path: 'VTLocDTO.DefaultBillType',
            caption: 'Bill Type',
            editor: 'select',
            list: ['CASH', 'CREDIT', 'OTHERS', 'PROMPT'],
          },
          mark('FixedBillType', 'Fixed'),
          chosen('VTLocDTO.DefaultTaxCodeID', 'TaxCodeCombo', 'AccountID', 'AliasName', {
            caption: 'Def. Tax',
            shown: hasTaxCodes,
          }),
          { ...mark('FixedTaxcode', 'Fixed'), shown: hasTaxCodes },
          figure('StartingNo', 'Start No'),
          figure('EndingNo', 'End No'),
          figure('MaxProductsInBill', 'Max Prod.'),
          figure('Length', 'Length'),
          chosen('VTLocDTO.PriceListID', 'PricelistCombo', 'PriceListID', 'PriceListName', 'Price List'),
          figure('CreditDays', 'Cr.Days'),
        ],
      },
      {
        columns: 5,
        fields: [
          mark('DoNotClearAfterSave', 'Do not Clear Screen After Saving'),
          mark('PrintAfterSave', 'Print After Save'),
          mark('PrintConfirmation', 'Print Confirmation'),
          mark('EnablePrintFileSelection', 'Print File Selection'),
          mark('IsInactive', 'Inactive'),
        ],
      },
      {
        columns: 2,
        fields: [
          { path: 'VTLocDTO.DefaultEmailSubject', caption: 'EMail Sub' },
          area('DefaultEmailBody', 'Def. Body'),
          area('OfferMessage', 'Offer Msg'),
          area('FooterMessage', 'Footer Msg'),
        ],
      },
    ],
    panes: [
      {
        table: {
          label: 'Prefix and Suffix',
          rows: 'VTPSList',
          columns: [
            { field: 'ApplicableFrom', kind: 'date', since: whenItApplies, editable: true, width: 130 },
            { field: 'Prefix', editable: true },
            { field: 'Suffix', editable: true },
          ],
          enter: 'down',
          remove: 'VTPrefixSuffixID',
          more: (record) => record.VTPSList.push({}),
          blank: ({ ApplicableFrom, Prefix, Suffix }) => !ApplicableFrom && !Prefix && !Suffix,
        },
        commands: ({ messages }) => [
          {
            caption: 'Financial Year In Prefix Or Suffix',
            look: 'plain',
            run: () =>
              messages.alert(years.join('   ,   '), 'info', "Insert ''Finyear Field'' In Prefix/Suffix As Follows"),
          },
        ],
      },
    ],
    load: ({ masters, data }) => masters.LoadVoucherTypeLocationsComboValues(data.VoucherTypeID),
    rules: [['Location is required.', 'VTLocDTO.LocationCompanyID', ({ VTLocDTO }) => !VTLocDTO.VoucherTypeLocationID]],
    fill: (id, { masters }) => masters.FillVoucherTypeLocations(id),
    taken: ({ VTLocTable, VTPrefixSuffixCombo }) => ({ VTLocDTO: VTLocTable, VTPSList: VTPrefixSuffixCombo ?? [] }),
    save: ({ VTLocDTO, VTPSList }, { masters, removed }) =>
      masters.SaveVoucherTypeLocations(VTLocDTO, VTPSList, removed),
    texts: { missing: 'Error fetching details.' },
  });
}
