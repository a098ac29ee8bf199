import { off, on } from '../../../core/records/presets.ts';
import type { SaidPath } from '../../../core/voucher-fields.ts';
import { isEmpty, read } from '../../../kit/data.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/**
 * Which fields of a head hold what somebody has typed. Those that he only chooses, such as series and warehouse, stand for the next
 * voucher, too. What was typed into a field that is missing here would be lost unasked, so the compiler wants each.
 */
const isTyped: Readonly<Record<SaidPath, boolean>> = {
  ...on(`
    TDTO.Remarks TDTO.DocNo TDTO.BankName TDTO.ChequeNo TDTO.Discount BMDTO.AmountReceived BMDDTO.LRNo BMDDTO.LRDate
    BMDDTO.TransportID BMDDTO.TransportGST BMDDTO.VehicleNo BMDDTO.FreightAmount BMDDTO.Cases BMDDTO.DocumentsThrough
    BMDDTO.eWayBillNo BMDDTO.PortCode BMDDTO.ShippingBillNo BMDDTO.ShippingBillDate BMDDTO.Advance BMDDTO.PONo BMDDTO.PODate
    BMDDTO.DCNo BMDDTO.DCDate BMDDTO.Reference BMDDTO.DueDate BMDDTO.DueDays
  `),
  // Party, amount and rows are looked at by themselves.
  ...off(`
    TDTO.VoucherTypeID TDTO.VouDate TDTO.VouNo TDTO.IsVouNoTyped TDTO.Amount TDTO.AccountID TDTO.ContraID
    TDTO.SalesPersonUserID TDTO.ProductBrandID TDTO.CurrencyID TDTO.ForexRate TDTO.GSTStatType BMDTO.BillType
    BMDTO.InvoiceDate BMDTO.CDRate BMDTO.SPDRate BMDTO.Round BMDTO.BillingAddressID BMDTO.ShippingAddressID
    BMDTO.LocationTransferID BMDTO.TaxCodeID BMDTO.AmountRefund BMDTO.Expenses BMDDTO.FreightToPayPaid BMDDTO.Taxation
    BMDDTO.PricelistID BMDDTO.FromWarehouseID BMDDTO.ToWarehouseID BMDDTO.AssignedToUserID BMDDTO.CurrentStatus
  `),
};

/** Whether somebody has begun the head of a new voucher: its party, or anything that is typed there. */
export function isHeadBegun({ app, VVDTO }: VoucherFormEngine): boolean {
  const { AccountID, QueryMobileNo } = VVDTO.AMDto;
  // Customers are the party of all that they order.
  if (!app.IsAccountLogin && (AccountID || QueryMobileNo)) return true;
  // What a party brings, such as its credit days, nobody has typed.
  const isBrought = (path: string) => read(VVDTO, path) === read(VVDTO, path.replace('.', '.PartyTerms.'));
  return Object.entries(isTyped).some(([path, counts]) => counts && !isEmpty(read(VVDTO, path)) && !isBrought(path));
}
