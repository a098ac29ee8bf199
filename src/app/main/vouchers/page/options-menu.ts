import { addressOf } from '../../../core/constants/addresses.ts';
import type { Screen } from '../../../core/constants/screens.ts';
import { RptDTO } from '../../../core/records/report.ts';
import { SESSION_REPORT_DATA } from '../../../core/session/hand-over.ts';
import type { Data } from '../../../kit/data.ts';
import type { Command } from '../../../kit/page/command.ts';
import { narrowSummary, wideSummary } from '../../../shared/dialogs/searches.ts';
import { voucherTypeSetup } from '../../../shared/settings/dialogs.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

const entries = [
  'User Action Log',
  'Copy Voucher',
  'Voucher Status',
  'Ledger Entries',
  'Tax Summary',
  'References',
  'Pending Bills',
  'Batch Movement',
  'Batch List Report',
  'Batch Used Report',
  'Product Summary',
  'Group Summary',
  'e-Way Summary',
  'Configuration',
];

/** Views and tools that concern the voucher on the screen. */
export const optionsMenu = (form: VoucherFormEngine): Command[] =>
  entries.map((caption) => ({
    caption,
    shown: () => form.OptionsMenuList.includes(caption),
    disabled: () => caption === 'Copy Voucher' && !form.VVDTO.TDTO.VouID,
    run: () => choose(form, caption),
  }));

function choose(form: VoucherFormEngine, entry: string): unknown {
  const { TDTO, AMDto } = form.VVDTO;
  const { YearFrom, YearTo, EnableMultipleWarehouse } = form.company;
  const vouID = String(TDTO.VouID ?? 0);
  const record: RptDTO = { ...RptDTO(), SummaryType: entry, VouIDs: vouID, VoucherType: form.VoucherType };
  const report = async (screen: Screen, more: Data) =>
    (await form.reports.mayOpen(screen)) &&
    form.handOver.open(
      addressOf(screen),
      SESSION_REPORT_DATA,
      JSON.stringify({
        ...record,
        ...form.otherCompany.asked(),
        AsOnDateType: true,
        FromDate: YearFrom,
        ToDate: YearTo,
        ...more,
      }),
    );
  const batches = {
    Status_Sort: 'All',
    SummaryOn: 'Till Date',
    ShowAmount: true,
    WithWarehouse: EnableMultipleWarehouse,
    BatchReportType: 'Product Wise',
    AgeingFrom: 'First Inward Batch',
    TaxableAmountFieldForProfit: 'TaxableAmount',
    ShowProfits: form.app.isAdmin() || form.app.User.CanViewProfits,
  };

  switch (entry) {
    case 'Copy Voucher':
      return form.commands.CmdCopyVoucher_Click();
    case 'Configuration': {
      const series = form.VVDTO.VT.VoucherTypeID;
      return series && form.dialogs.open(voucherTypeSetup, { VoucherTypeIDs: String(series) });
    }
    case 'Pending Bills':
      return report('PendingBills', {
        AccountIDs: String(AMDto.AccountID ?? ''),
        SelectedAccountNames: AMDto.AccountName ?? '',
        VouIDs: '',
        VoucherType: '',
        SummaryOn: 'Detailed',
      });
    case 'Batch Movement':
      return report('BatchMovement', batches);
    case 'Batch List Report':
      return report('BatchList', batches);
    default:
      return form.dialogs.open(
        ['Ledger Entries', 'Voucher Status'].includes(entry) ? narrowSummary : wideSummary,
        record,
      );
  }
}
