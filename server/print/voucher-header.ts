import { isIndia, stateCode, stateName } from '../../src/app/core/constants/states.ts';
import type { KindName } from '../../src/app/core/constants/voucher-kinds.ts';
import { abroad, isIssued, isNoteToBuyer, isOfSales } from '../../src/app/core/gst-taxes.ts';
import type { BMDDTO } from '../../src/app/core/records/voucher.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { dayText } from '../../src/app/kit/dates.ts';
import type { Context } from '../basics/context.ts';
import { dayOf } from '../basics/time.ts';
import { invoicesBehind } from '../vouchers/earlier/open-lines.ts';
import { dayOfTheirs } from '../vouchers/record/stored-vouchers.ts';
import type { StoredVoucher } from '../vouchers/record/voucher.ts';
import type { VoucherFacts } from './facts.ts';
import { payableOn } from './payments.ts';

/** What others sent to the business, unless a journal of GST writes a note to a buyer. */
const incoming: readonly KindName[] = [
  'Purchase',
  'Purchase Challan',
  'Purchase Quotation',
  'Stock Inward',
  'Receipt',
  'GST Inward',
];

/** The blocks that stand side by side above the goods. What a block has nothing to say about is an empty line. */
export const headerBlocks = (facts: VoucherFacts): string[][] =>
  [routeOf(facts.context, facts.voucher), ...partyBlocks(facts), numbersOf(facts)].filter((block) => block.length);

/** Who buys or sells, and where the goods go if that is elsewhere. */
function partyBlocks({ voucher, party, isMoney }: VoucherFacts): string[][] {
  if (!party) return [];
  const { GSTNo, GSTTrade, kind } = voucher;
  const side = incoming.includes(kind.name) && !isIssued(GSTTrade) ? 'From' : 'To';
  const [place, ...address] = party.deliverTo;
  return [
    // An export invoice names the country of its buyer.
    [`${side} ${party.name}`, ...party.lines, isIndia(party.country) ? '' : party.country, GSTNo && `GSTIN ${GSTNo}`],
    ...(place && !isMoney ? [[`Deliver to ${place}`, ...address]] : []),
  ];
}

/** Number and date of the voucher and of all papers that belong to it. */
function numbersOf(facts: VoucherFacts): string[] {
  const { context, voucher, format, isInvoice, isTakenBack, foreign, currency } = facts;
  const { FullNo, VouDate, GSTTrade, kind, records } = voucher;
  const { TDTO = {}, BMDDTO = {} } = records;
  const returned = invoicesBehind(context, voucher);
  const theirNo = TDTO.DocNo !== FullNo && TDTO.DocNo;
  // A note without goods is asked for the invoice that it changes, which is one of ours.
  const isOurs = kind.rows === 'taxes' && isNoteToBuyer(GSTTrade);
  const theirDay = dayOf(dayOfTheirs(records));
  const theirDate = theirDay && ` of ${dayText(theirDay)}`;
  return [
    `No. ${FullNo}`,
    `Date ${dayText(VouDate)}`,
    ...(isInvoice || isTakenBack || kind.name === 'Sale Return' ? payableOn(facts) : []),
    ...moneyBy(facts),
    ...(kind.name === 'Job Card' ? jobIn(context, BMDDTO) : []),
    placeOfSupply(facts),
    ...returned.map((own) => `Against ${kind.unbilled ? 'note' : 'invoice'} ${asPartyKnows(own).join(' of ')}`),
    theirNo && `${isOurs ? 'Against invoice' : format.ReferenceNoTitle || 'Their No.'} ${theirNo}${theirDate}`,
    BMDDTO.PONo && `${(!theirNo && format.ReferenceNoTitle) || 'P.O.'} ${BMDDTO.PONo}`,
    BMDDTO.VehicleNo && `Vehicle ${BMDDTO.VehicleNo}`,
    BMDDTO.eWayBillNo && `e-Way bill ${BMDDTO.eWayBillNo}`,
    foreign && `All amounts in ${currency.CurrencyName}`,
  ].filter((line): line is string => !!line);
}

/** Number and day by which a party knows a document: its own ones, where it has told them. */
export const asPartyKnows = ({ FullNo, VouDate, DocNo, InvoiceDate }: Data): [number: string, day: string] =>
  DocNo ? [DocNo, dayText(dayOf(InvoiceDate) || VouDate)] : [FullNo, dayText(VouDate)];

/** What is bought is supplied to the business itself. Elsewhere the voucher knows the state, as returns tell it. */
function placeOfSupply({ voucher, business, party }: VoucherFacts): string {
  const { kind, GSTTrade, StateCode } = voucher;
  if (kind.internal || !kind.trade) return '';
  const code = isOfSales(kind, GSTTrade) ? StateCode : stateCode(business.state);
  const name = code === abroad ? (party?.country ?? '') : stateName(code);
  return name && `Place of supply ${name} (${code})`;
}

/** Through which ledger money went, and by which cheque. */
function moneyBy({ context: { store }, voucher }: VoucherFacts): string[] {
  const { kind, ContraID, records } = voucher;
  const { ChequeNo, BankName } = records.TDTO ?? {};
  if (kind.rows !== 'amount' || records.LedgerList?.length) return [];
  const through = store.get('Account', ContraID)?.AccountName;
  const cheque = [ChequeNo && `Cheque ${ChequeNo}`, BankName].filter(Boolean).join(', ');
  return [through && `Through ${through}`, cheque];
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
