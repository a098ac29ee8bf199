import { isPharmacy } from '../../src/app/core/constants/vocabulary.ts';
import { chargesOfPiece, weightsOfOne } from '../masters/goods/weighed-pieces.ts';
import { taxIncluded } from '../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { timeText } from '../../src/app/kit/dates.ts';
import { valueText } from '../../src/app/kit/grid/value-text.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { batchDateKind } from '../../src/app/shared/batches/batch-dates.ts';
import type { Context } from '../basics/context.ts';
import { number, only } from '../basics/values.ts';
import { isJeweller, setup, weighsGoods } from '../masters/business/settings.ts';
import { expiryOf } from '../masters/goods/batches.ts';
import { partsOfAmount } from '../vouchers/prices/price-of-a-piece.ts';
import { discountOf, piecesOf, quantityOf, sum, taxableValue, taxOf } from '../vouchers/record/sums-of-rows.ts';
import type { VoucherFacts } from './facts.ts';
import type { Paper, PrintColumn } from './paper.ts';

const plain = (value: unknown): string => String(Number(value) || 0);

const numberColumn: PrintColumn<Data> = {
  title: 'No.',
  width: 26,
  right: true,
  text: (_, index) => String(index + 1),
};
function goodsColumn(facts: VoucherFacts): PrintColumn<Data> {
  const batches = batchesText(facts);
  return {
    title: 'Description',
    text: (row) =>
      (row.PrintName ?? row.ProductName) +
      (row.BatchName ? ` (${batches(row)})` : '') +
      weightText(facts, row) +
      partsText(facts, row) +
      appointmentText(facts, row),
  };
}

/** What the goods of a row weigh, where the business keeps that: a ring is paid by it. */
function weightText({ context: { store } }: VoucherFacts, { GrossWeight, NetWeight }: Data): string {
  if (!number(GrossWeight) || !weighsGoods(store)) return '';
  const [gross, net] = [GrossWeight, NetWeight].map((weight) => plain(Math.abs(number(weight))));
  const caption = String(setup(store).Company.GrossWeightCaption || 'Weight').toLowerCase();
  return isJeweller(store) ? `, gross ${gross} g, net ${net} g` : `, ${caption} ${gross}`;
}

/** What is paid for in a piece that is sold by its weight: its metal at the rate of the day, and what was made of it. */
function partsText({ context: { store }, voucher, isPriced, money }: VoucherFacts, row: Data): string {
  if (!isPriced) return '';
  const [split, other] = ((voucher.records.BIList ?? []) as Data[]).filter(
    ({ BillingID }) => BillingID === row.BillingID,
  );
  const batch = store.get('Batch', split?.BatchID);
  if (!batch || other) return '';
  const parts = partsOfAmount(store, row, { ...batch, ...only(chargesOfPiece, split) });
  const unit = store.get('UnitName', row.UnitID)?.ComboName;
  const rate = (name: string) => (name === 'metal' ? ` (${money(row.MetalRate)} per ${unit})` : '');
  return parts.map(([name, amount]) => `, ${name} ${money(amount)}${rate(name)}`).join('');
}

/** When somebody comes for a service, and who. */
function appointmentText({ context: { store } }: VoucherFacts, { DeliveryDateTime, SalesPersonUserID }: Data): string {
  const { UserName } = store.get('User', SalesPersonUserID) ?? {};
  return DeliveryDateTime ? `, ${[timeText(DeliveryDateTime), UserName].filter(Boolean).join(', ')}` : '';
}

/**
 * The batches of a row by their names. Pharmacies have to say until when each is good, and jewellers what each weighs where
 * there are several.
 */
function batchesText({ context: { store }, voucher }: VoucherFacts): (row: Data) => string {
  const { Company } = setup(store);
  const splits = Map.groupBy((voucher.records.BIList ?? []) as Data[], ({ BillingID }) => BillingID);
  if (isJeweller(store)) {
    const told = (split: Data) => {
      const batch = store.get('Batch', split.BatchID) ?? {};
      // A ring that was weighed anew since keeps the weight that its paper told.
      const GrossWeight = number(split.GrossWeight) || number(batch.GrossWeight);
      const each = GrossWeight && weightsOfOne(store, { ...batch, GrossWeight }).GrossWeight;
      return each ? `${split.BatchName} ${plain(roundTo(piecesOf(split) * each, 4))} g` : split.BatchName;
    };
    return ({ BillingID, BatchName }) => {
      const own = splits.get(BillingID) ?? [];
      return own.length > 1 ? own.map(told).join(', ') : BatchName;
    };
  }
  if (!isPharmacy(Company)) return ({ BatchName }) => BatchName;
  const kind = batchDateKind(Company, 'Expiry', 'monthEnd');
  const told = (batch: Data) => {
    const expiry = valueText({ field: 'Expiry', kind }, expiryOf(batch));
    return expiry ? `${batch.BatchName} exp. ${expiry}` : batch.BatchName;
  };
  return ({ BillingID, BatchID, BatchName }) => {
    const ids = new Set([BatchID, ...(splits.get(BillingID) ?? []).map((split) => split.BatchID)]);
    const batches = [...ids].flatMap((id) => store.get('Batch', id) ?? []);
    return batches.map(told).join(', ') || BatchName;
  };
}

const unitColumn = ({ store }: Context): PrintColumn<Data> => ({
  title: 'Unit',
  width: 36,
  text: (row) => store.get('UnitName', row.UnitID)?.ComboName ?? '',
});

/** Goods that come in and go out by one document, each on its side; those of a production under the name of their list. */
export function drawRemade(paper: Paper, facts: VoucherFacts): void {
  const { context, voucher, rows: items } = facts;
  const { kind } = voucher;
  const quantity = (title: string, field: string): PrintColumn<Data> => ({
    title,
    width: 60,
    right: true,
    text: (row) => (number(row[field]) || field === 'CountedQty' ? plain(row[field]) : ''),
  });
  const columns = [
    numberColumn,
    goodsColumn(facts),
    unitColumn(context),
    ...(kind.name === 'Physical Stock' ? [quantity('Counted', 'CountedQty')] : []),
    quantity('In', 'InwardQty'),
    quantity('Out', 'OutwardQty'),
  ];
  const lists = [...Map.groupBy(items, ({ ListName }) => (kind.parts ? (ListName ?? '') : undefined))];
  paper.table(
    columns,
    lists.map(([heading, rows]) => ({ heading, rows })),
  );
}

/** What is sold or bought, with its prices. */
export function drawItems(paper: Paper, facts: VoucherFacts): void {
  const { context, voucher, rows, money, rate, isPriced, isUnderLut } = facts;
  const figure = (
    title: string,
    width: number,
    text: (row: BDDTO) => string,
    total = '',
  ): PrintColumn<Data> & Summed => ({
    title,
    width,
    right: true,
    text,
    total,
  });
  const amount = (title: string, width: number, of: (row: BDDTO) => number) =>
    figure(title, width, (row) => (of(row) ? money(of(row)) : ''));
  const free = sum(rows, 'Free');
  const columns: (PrintColumn<Data> & Summed)[] = [
    numberColumn,
    { ...goodsColumn(facts), total: 'Total' },
    { title: 'HSN', width: 54, text: (row) => row.HSNCode ?? '' },
    figure('Qty', 42, (row) => plain(row.Qty), plain(quantityOf(rows))),
    ...(free ? [figure('Free', 36, (row) => (number(row.Free) ? plain(row.Free) : ''), plain(free))] : []),
    unitColumn(context),
  ];
  if (isPriced)
    columns.push(
      figure('Rate', 58, (row) => rate(row)),
      amount('Discount', 52, discountOf),
      figure('Taxable', 70, (row) => money(row.TaxableAmount), money(sum(rows, 'TaxableAmount'))),
      figure('GST %', 36, (row) => plain(isUnderLut ? 0 : row.GSTRate)),
    );
  // What no row has anything to say about leaves its room to the names.
  const told = columns.filter(({ text, total }) => total || rows.some((row, index) => text(row, index)));
  paper.table(told, [{ rows, sums: told.map(({ total = '' }) => total) }]);
  const holdsTax = voucher.records.BMDDTO?.Taxation === taxIncluded && rows.some(taxOf);
  if (isPriced && holdsTax) paper.text('Rates include GST', { size: 8 });
}

/** What stands below a column. */
interface Summed {
  total?: string;
}

/** Services and expenses of a GST journal: what each is for, and what it costs. */
export function drawServices(paper: Paper, { rows, money, isUnderLut }: VoucherFacts): void {
  paper.table<Data>(
    [
      numberColumn,
      { title: 'Description', text: (row) => row.ReferenceDetails ?? '' },
      { title: 'HSN', width: 60, text: (row) => row.HSNCode ?? '' },
      { title: 'Taxable', width: 80, right: true, text: (row) => money(row.TaxableAmount) },
      { title: 'GST %', width: 40, right: true, text: (row) => plain(isUnderLut ? 0 : row.GSTRate) },
    ],
    [{ rows }],
  );
}

/** The taxes by HSN code and rate, as a GST invoice has to show them. */
export function drawTaxes(paper: Paper, { rows: items, interstate, isUnderLut, money }: VoucherFacts): void {
  paper.file.y += 8;
  const rows = items.map((row) => ({ ...row, TaxableValue: taxableValue(row) }) as Data);
  const groups = Map.groupBy(rows, (row) => [row.HSNCode, row.GSTRate, row.Tax3Rate].join('|'));
  const lines = [...groups.values()].map((own) => ({ own, first: own[0] }));
  const total = (own: Data[], field: string) => money(sum(own, field));
  const tax = (caption: string, rate: string, amount: string): PrintColumn<(typeof lines)[0]>[] => [
    { title: `${caption} %`, width: 42, right: true, text: ({ first }) => plain(isUnderLut ? 0 : first[rate]) },
    { title: caption, width: 62, right: true, text: ({ own }) => total(own, amount) },
  ];
  const kinds = interstate
    ? [['IGST', 'IGSTRate', 'IGSTAmount']]
    : [
        ['CGST', 'Tax1Rate', 'Tax1Amount'],
        ['SGST', 'Tax2Rate', 'Tax2Amount'],
      ];
  if (sum(rows, 'Tax3Amount')) kinds.push(['Cess', 'Tax3Rate', 'Tax3Amount']);
  const sums = [
    'Total',
    total(rows, 'TaxableValue'),
    ...kinds.flatMap(([, , amount]) => ['', total(rows, amount)]),
    money(rows.reduce((all, row) => all + taxOf(row), 0)),
  ];
  paper.table(
    [
      { title: 'HSN', text: ({ first }) => first.HSNCode ?? '' },
      { title: 'Taxable value', width: 80, right: true, text: ({ own }) => total(own, 'TaxableValue') },
      ...kinds.flatMap(([caption, rate, amount]) => tax(caption, rate, amount)),
      {
        title: 'Total tax',
        width: 70,
        right: true,
        text: ({ own }) => money(own.reduce((all, row) => all + taxOf(row), 0)),
      },
    ],
    [{ rows: lines, sums }],
  );
}
