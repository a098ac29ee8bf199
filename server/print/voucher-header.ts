import { stateCode, stateName } from '../../src/app/core/constants/states.ts';
import { isReturn, type KindName } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BMDDTO } from '../../src/app/core/records/voucher.ts';
import type { Context } from '../context.ts';
import { addressLines, addressOf } from '../masters/addresses.ts';
import { abroad } from '../masters/gst-party.ts';
import { dayOf } from '../time.ts';
import type { StoredVoucher } from '../vouchers/access.ts';
import { dueDay } from '../vouchers/entry.ts';
import { invoicesBehind } from '../vouchers/pending.ts';
import type { VoucherFacts } from './facts.ts';

export const dayText = (text: string): string => text.slice(0, 10).split('-').reverse().join('/');

/** What others sent to the business, on paper of its own. */
const incoming: readonly KindName[] = ['Purchase', 'Purchase Challan', 'Purchase Quotation', 'Stock Inward', 'Receipt'];

/** The blocks that stand side by side above the goods. What a block has nothing to say about is an empty line. */
export const headerBlocks = (facts: VoucherFacts): string[][] =>
  [routeOf(facts.context, facts.voucher), ...partyBlocks(facts), numbersOf(facts)].filter((block) => block.length);

/** Who buys or sells, and where the goods go if that is elsewhere. */
function partyBlocks({ voucher, party, isMoney }: VoucherFacts): string[][] {
  const name = party.PrintName || party.AccountName;
  if (!name) return [];
  const { BMDTO = {} } = voucher.records;
  const billing = addressOf(party, BMDTO.BillingAddressID);
  const shipping = addressOf(party, BMDTO.ShippingAddressID);
  const GSTNo = party.Detail?.GSTNo;
  const side = incoming.includes(voucher.kind.name) ? 'From' : 'To';
  const blocks = [[`${side} ${name}`, ...addressLines(billing), GSTNo && `GSTIN ${GSTNo}`]];
  if (!isMoney && shipping !== billing)
    blocks.push([`Deliver to ${shipping.LocationName || name}`, ...addressLines(shipping)]);
  return blocks;
}

/** Number and date of the voucher and of all papers that belong to it. */
function numbersOf(facts: VoucherFacts): string[] {
  const { context, voucher, format, isInvoice, foreign } = facts;
  const { FullNo, VouDate, VouID, kind, records } = voucher;
  const { TDTO = {}, BMDTO = {}, BMDDTO = {} } = records;
  const returned = isReturn(kind) ? invoicesBehind(context, VouID) : [];
  const theirDay = dayOf(BMDTO.InvoiceDate);
  const theirDate = theirDay && ` of ${dayText(theirDay)}`;
  return [
    `No. ${FullNo}`,
    `Date ${dayText(VouDate)}`,
    isInvoice && payableOn(voucher),
    ...(kind.name === 'Job Card' ? jobIn(context, BMDDTO) : []),
    placeOfSupply(facts),
    ...returned.map((own) => `Against ${kind.unbilled ? 'note' : 'invoice'} ${own.FullNo} of ${dayText(own.VouDate)}`),
    TDTO.DocNo && `${format.ReferenceNoTitle || 'Their No.'} ${TDTO.DocNo}${theirDate}`,
    BMDDTO.PONo && `${(!TDTO.DocNo && format.ReferenceNoTitle) || 'P.O.'} ${BMDDTO.PONo}`,
    BMDDTO.VehicleNo && `Vehicle ${BMDDTO.VehicleNo}`,
    BMDDTO.eWayBillNo && `e-Way bill ${BMDDTO.eWayBillNo}`,
    foreign && `All amounts in ${foreign.name}`,
  ].filter((line): line is string => !!line);
}

/** What is bought is supplied to the business itself. Elsewhere the voucher knows the state, as returns tell it. */
function placeOfSupply({ context, voucher, party, isMoney }: VoucherFacts): string {
  const { kind, LocationID, StateCode, records } = voucher;
  if (kind.internal || isMoney) return '';
  const code = kind.trade === 'buys' ? stateCode(context.store.get('Location', LocationID)?.State) : StateCode;
  const name = code === abroad ? addressOf(party, records.BMDTO?.BillingAddressID).Country : stateName(code);
  return name && `Place of supply ${name} (${code})`;
}

/** When the customer has to pay. Who pays in other ways than cash reads that where he paid. */
function payableOn({ VouDate, records: { BMDTO = {}, BMDDTO = {}, BMPList = [] } }: StoredVoucher): string {
  if (BMDTO.BillType === 'CASH') return 'Paid in cash';
  return BMPList.length ? '' : `Due ${dayText(dueDay(VouDate, BMDDTO))}`;
}

/** Until when a job is done, by whom, and how it stands. */
function jobIn({ store }: Context, { DueDate, AssignedToUserID, CurrentStatus }: BMDDTO): string[] {
  const person = store.get('User', AssignedToUserID)?.UserName;
  const due = dayOf(DueDate);
  return [due && `Ready on ${dayText(due)}`, person && `Assigned to ${person}`, CurrentStatus ?? ''];
}

/** Between which places goods move that stay with the business. */
function routeOf({ store, database }: Context, { kind, LocationID, SourceVouID, records }: StoredVoucher): string[] {
  const { BMDTO = {}, BMDDTO = {} } = records;
  const name = (kind: string, id: unknown): string => store.get(kind, id)?.[`${kind}Name`] ?? '';
  const route = (kind: string, from: unknown, to: unknown) => [`From ${name(kind, from)}`, `To ${name(kind, to)}`];
  if (kind.name === 'Stock Transfer') return route('Warehouse', BMDDTO.FromWarehouseID, BMDDTO.ToWarehouseID);
  const sentTo = store.get('LocationCompany', BMDTO.LocationTransferID)?.LocationID;
  if (kind.name === 'Location Outward') return route('Location', LocationID, sentTo);
  if (kind.name !== 'Location Inward') return [];
  const source = database.prepare('SELECT LocationID FROM vouchers WHERE VouID = ?').get(SourceVouID);
  return route('Location', source?.LocationID, LocationID);
}
