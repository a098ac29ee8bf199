import { names } from '../../../core/records/presets.ts';
import type { SaidPath } from '../../../core/voucher-fields.ts';
import { isEmpty, read } from '../../../kit/data.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** What people type into a head. What they only choose there, such as series and warehouse, stands for the next voucher, too. */
const written: readonly SaidPath[] = names(`
  TDTO.Remarks TDTO.DocNo TDTO.BankName TDTO.ChequeNo TDTO.Discount BMDTO.AmountReceived BMDDTO.LRNo BMDDTO.LRDate
  BMDDTO.TransportID BMDDTO.TransportGST BMDDTO.VehicleNo BMDDTO.FreightAmount BMDDTO.Cases BMDDTO.DocumentsThrough
  BMDDTO.eWayBillNo BMDDTO.PortCode BMDDTO.ShippingBillNo BMDDTO.ShippingBillDate BMDDTO.Advance BMDDTO.PONo BMDDTO.PODate
  BMDDTO.DCNo BMDDTO.DCDate BMDDTO.Reference BMDDTO.DueDate BMDDTO.DueDays
`);

/** Whether somebody has begun the head of a new voucher: its party, or anything that is typed there. */
export function isHeadBegun({ app, VVDTO }: VoucherFormEngine): boolean {
  const { AccountID, QueryMobileNo } = VVDTO.AMDto;
  // Customers are the party of all that they order.
  if (!app.IsAccountLogin && (AccountID || QueryMobileNo)) return true;
  return written.some((path) => !isEmpty(read(VVDTO, path)));
}
