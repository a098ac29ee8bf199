import { TestBed } from '@angular/core/testing';
import { idOf } from '../../../../core/constants/screens.ts';
import { isReturn, type KindName, voucherKinds } from '../../../../core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../../core/records/voucher.ts';
import { sum } from '../../../../core/session/values.ts';
import { type Data, isOn } from '../../../../kit/data.ts';
import type { Questions } from '../questions.ts';
import { joinRow } from '../row-kind.ts';
import { isDivided } from '../splits.ts';
import { VoucherFormEngine } from '../voucher-form-engine.ts';
import { answers, oneLess, unchanged } from './answers.testing.ts';
import { type Chain, isCounter, taxations } from './mechanisms.testing.ts';
import { depositOf, paidIn, rateOf, returned, rateOfCurrency } from './reckoning.testing.ts';
import { goTo, type Shop } from './shop.testing.ts';

type Form = VoucherFormEngine;

/** Opens the screen of a document, as its page does. */
export async function open(
  name: KindName,
  questions: Partial<Questions>,
  { rows }: Partial<Chain> = {},
): Promise<Form> {
  const kind = voucherKinds[name];
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(kind, questions as Questions));
  form.HasRowGrid = rows !== 'on a phone';
  form.IsTouchPOS = !!kind.pos && rows === 'touched';
  const screen = form.IsTouchPOS ? 'TouchPOS' : kind.screens[0];
  Object.assign(form.VVDTO, { ScreenID: idOf(screen), IsPOSMode: !!kind.pos });
  await form.start.InitializeValues();
  await form.start.begin();
  return form;
}

export const codes = {
  plain: 'PLAIN',
  'in two warehouses': 'SPREAD',
  'in batches': 'TRACKED',
  'in two batches': 'TRACKED',
  'in boxes': 'PACKED',
  'in boxes and batches': 'PACKED TRACKED',
  'a service': 'FITTING',
};
const billTypes = { later: 'CREDIT', 'in cash': 'CASH', 'by card': 'OTHERS' } as const;

/** Chooses the party of a document, and how it is paid. Who takes over goods of another one is offered them now. */
async function begin(shop: Shop, name: KindName, chain: Chain, pieces: number, takesOver: boolean): Promise<Form> {
  const form = await open(name, answers(chain, pieces, { takesOver }), chain);
  const isMistaken = chain.chosen === 'after another party';
  if (isMistaken) await form.loading.chooseParty({ AccountID: shop.stranger });
  if (!isMistaken || takesOver) await form.loading.chooseParty({ AccountID: await shop.partyOf(chain) });
  if (form.kind.ledger && !form.kind.pos) {
    form.VVDTO.BMDTO.BillType = billTypes[chain.paid];
    form.header.BillTypeChanged();
  }
  if (form.kind.trade === 'buys') form.VVDTO.TDTO.DocNo = `D ${lastVoucher(shop)}`;
  return form;
}

/** Writes a document that takes over so many pieces of the last one, up to the save. */
async function takeOver(shop: Shop, name: KindName, chain: Chain, pieces: number): Promise<Form> {
  const form = await begin(shop, name, chain, pieces, true);
  // Goods that were only ordered have yet to be chosen from their batches.
  const isInBatches = ({ BillingID }: Data) => form.BatchList.some((batch) => batch.BillingID === BillingID);
  const isSpread = chain.goods === 'in two warehouses' && chain.rows === 'ordered' && !isReturn(form.kind);
  for (const row of form.rows.filled())
    if (isSpread || (row.EnableBatchPopup && !isInBatches(row))) await form.stock.OpenPopup(row);
  return form;
}

/** Chooses what holds for the whole bill, unless its party brings that. */
async function chooseTerms(form: Form, shop: Shop, chain: Chain): Promise<void> {
  if (chain.currency === 'dollars') {
    form.VVDTO.TDTO.CurrencyID = shop.dollar;
    await form.header.OnCurrencyChanged();
  }
  if (chain.terms === 'of the party') return;
  form.VVDTO.BMDDTO.Taxation = taxations.indexOf(chain.tax);
  await form.header.TaxationChanged();
  if (chain.price !== 'of a list') return;
  form.VVDTO.BMDDTO.PricelistID = shop.list;
  await form.rows.RecalculateAllDetails();
}

/** Brings the goods onto the bill, each device in its own way, and answers the row in which they begin. */
async function addGoods(form: Form, shop: Shop, { rows: way, goods }: Chain, pieces: number): Promise<BDDTO> {
  const { rows, counter, rowKind } = form;
  const ProductID = shop.goods[goods];
  // Rows are written in a form of their own there, before they belong to the bill.
  const row: BDDTO = way === 'on a phone' ? rowKind.make() : form.BDList[0];
  if (!form.kind.pos) await rows.choose(row, { ProductID });
  else if (way === 'touched') await rows.GetEmptyRowAndFillDetails(ProductID, 0, '');
  else {
    // Over the counter each piece is scanned, or somebody says how many come from which batch.
    const scans = goods.endsWith('batches') ? 1 : pieces;
    for (let scan = 0; scan < scans; scan++) counter.take(codes[goods]);
    await vi.waitFor(() => expect([sum(rows.filled(), 'Qty'), ...shop.said]).toEqual([pieces]), 900_000);
  }
  await rows.calculated();
  return form.kind.pos ? rows.filled()[0] : row;
}

/** Writes a document with so many pieces, as a clerk types it, up to the save. */
export async function type(shop: Shop, name: KindName, chain: Chain, pieces: number): Promise<Form> {
  const form = await begin(shop, name, chain, pieces, false);
  const { rows, discounts } = form;
  await chooseTerms(form, shop, chain);
  const row = await addGoods(form, shop, chain, pieces);
  const change = async (column: number | undefined, typed: (index: number) => BDDTO) => {
    for (const [index, own] of rows.filled().entries())
      rows.CalculateAllValues(own, (target) => void Object.assign(target, typed(index)), column);
    await rows.calculated();
  };
  const isBoxed = chain.goods.startsWith('in boxes');
  if (isBoxed) {
    rows.CalculateAllValues(row, (target) => (target.UnitID = shop.box), form.VVDTO.ColUnitID);
    await rows.calculated();
  }
  const isTracked = isOn(row.EnableBatchPopup);
  // Who chooses another unit says anew how much of it comes from each batch.
  const isOpen = isBoxed || (row.Qty !== pieces && sum(rows.filled(), 'Qty') !== pieces);
  if (isTracked && isOpen) await form.stock.OpenPopup(row);
  if (!isTracked && row.Qty !== pieces) rows.ColQtyChanged(row, (target) => (target.Qty = pieces));
  if (chain.goods === 'in two warehouses' && form.kind.stock) await form.stock.OpenPopup(row);
  else if (chain.free === 'a piece' && !isTracked) rows.ColQtyChanged(row, (target) => (target.Free = 1));
  await rows.calculated();
  if (chain.rows === 'on a phone') {
    joinRow(form.rowKind, row);
    form.rowKind.sum();
    form.rowKind.entered?.(row);
  }
  if (chain.price === 'typed') await change(form.VVDTO.ColRate, (index) => ({ Rate: rateOf(chain) * (index + 1) }));
  if (chain.discount === 'on the row') await change(form.VVDTO.ColDiscountRate, () => ({ DiscountRate: 10 }));
  const kind = ({ 'on the bill': 'CD', 'a special one': 'SPD' } as const)[chain.discount as string];
  if (kind && chain.terms === 'chosen') {
    form.VVDTO.BMDTO[`${kind}Rate`] = 5;
    await discounts.rateChanged(kind);
  }
  if (form.kind.advance) form.VVDTO.BMDDTO.Advance = depositOf(chain);
  // A cashier takes the wrong customer out before he looks for the right one.
  if (chain.chosen === 'after another party' && isCounter(chain)) await form.loading.chooseParty();
  if (chain.chosen === 'after another party') await form.loading.chooseParty({ AccountID: await shop.partyOf(chain) });
  return form;
}

function addCharges(form: Form, chain: Chain): void {
  if (chain.charges === 'none') return;
  const name = chain.charges === 'a rebate' ? 'Scheme Claim' : 'Freight';
  const charge = form.VVDTO.ExpensesCombo.find(({ OtherCharges }) => OtherCharges === name)!;
  charge.Amount = 80 / rateOfCurrency(chain);
  form.rows.changed();
}

export const lastVoucher = ({ books }: Shop) =>
  Number(books.prepare('SELECT max(VouID) AS id FROM vouchers').get()!.id);

export async function save(shop: Shop, form: Form, paid?: Chain['paid']): Promise<number> {
  const before = lastVoucher(shop);
  if (form.ShowInvoiceAmount) {
    await form.rows.calculated();
    // Suppliers ask for whole rupees, too.
    form.InvoiceAmount = form.VVDTO.TDTO.ForexRate === 1 ? Math.round(form.TotalValue) : form.TotalValue;
    form.header.InvoiceAmountChanged();
  }
  if (form.kind.pos && paid === 'by card') await form.counter.pay();
  else if (form.kind.pos) await form.counter.save(true);
  else await form.saving.CmdSave_Click();
  expect(shop.said.splice(0).join()).toBe('');
  return lastVoucher(shop) > before ? lastVoucher(shop) : 0;
}

/** The documents of a trade. */
const documents = {
  sells: { bill: 'Sale', ordered: 'Sale Order', delivered: 'Sale Challan', back: 'Sale Return' },
  buys: { bill: 'Purchase', ordered: 'Purchase Order', delivered: 'Purchase Challan', back: 'Purchase Return' },
} as const;
const kindOfBill = (chain: Chain): KindName => (isCounter(chain) ? 'Counter Sale' : documents[chain.trade].bill);

/** Writes the bill of a chain in its own way, and answers its id. */
export async function write(shop: Shop, chain: Chain): Promise<number> {
  const pieces = 4;
  if (chain.rows === 'copied') {
    const first = await type(shop, kindOfBill(chain), chain, pieces);
    addCharges(first, chain);
    const source = await save(shop, first);
    const copy = await open(kindOfBill(chain), answers(chain, pieces));
    const how = { ImportMode: true, CopyMode: true, ImportVouID: source, ImportVoucherType: '' };
    await copy.loading.FillDetails(source, how);
    copy.VVDTO.TDTO.DocNo = `D ${source}`;
    const id = await save(shop, copy);
    await first.loading.FillDetails(source);
    await first.commands.cancelVoucher();
    return id;
  }
  const { rows, trade } = chain;
  const source = rows === 'ordered' || rows === 'delivered' ? documents[trade][rows] : undefined;
  if (source) await save(shop, await type(shop, source, chain, pieces));
  const form = await (source ? takeOver : type)(shop, kindOfBill(chain), chain, pieces);
  addCharges(form, chain);
  return save(shop, form, chain.paid);
}

/** Says anew how a bill was paid, or that it is paid later after all. */
async function payOtherwise(shop: Shop, form: Form, paid: Chain['paid']): Promise<void> {
  if (!form.kind.pos) {
    form.VVDTO.BMDTO.BillType = billTypes[paid];
    form.header.BillTypeChanged();
    form.ListOfBMPDTO = [];
    return void (await save(shop, form));
  }
  await form.counter.pay();
  expect(shop.said.splice(0).join()).toBe('');
}

/** Does with a bill what is done afterwards. */
export async function goOn(shop: Shop, chain: Chain, id: number): Promise<void> {
  for (const pieces of returned(chain))
    await save(shop, await takeOver(shop, documents[chain.trade].back, chain, pieces));
  if (returned(chain).length) return;
  if (chain.then === 'nothing') return;
  const paid = paidIn(chain);
  const less = chain.then === 'made smaller' && oneLess;
  const form = await open(kindOfBill(chain), { ...answers(chain, 4, { paid }), ...less }, chain);
  await form.loading.FillDetails(id);
  if (chain.then === 'cancelled') return form.commands.cancelVoucher();
  await form.commands.CmdEdit_Click();
  if (chain.then === 'paid otherwise') return payOtherwise(shop, form, paid);
  const row = form.rows.filled().at(-1)!;
  if (isDivided(row)) await form.stock.OpenPopup(row);
  else form.rows.ColQtyChanged(row, (target) => (target.Qty! -= 1));
  await form.rows.calculated();
  await save(shop, form);
}

/** Opens the documents that were written since again, says once more what stands there, and saves them. */
export async function saveAgain(shop: Shop, since: number): Promise<void> {
  const written = shop.books.prepare(
    `SELECT VouID, records.data ->> '$.Kind' AS kind FROM vouchers JOIN records ON kind = 'VoucherType' AND id = VoucherTypeID
     WHERE VouID > ? AND NOT IsCancelled AND SourceVouID IS NULL`,
  );
  for (const { VouID, kind } of written.all(since)) {
    const form = await open(kind as KindName, unchanged);
    await form.loading.FillDetails(Number(VouID));
    await form.commands.CmdEdit_Click();
    for (const row of form.rows.filled())
      if (isDivided(row)) await form.stock.OpenPopup(row);
      else form.rows.ColQtyChanged(row, () => undefined);
    await form.rows.calculated();
    await save(shop, form);
  }
}

/** Buys what the bills sell: goods in batches come in two, which cost 50 and 70. */
export async function stockUp(shop: Shop, place: Chain['place']): Promise<void> {
  await goTo(shop, place);
  for (const goods of ['plain', 'in two warehouses', 'in batches', 'in boxes', 'in boxes and batches'] as const) {
    const form = await open('Purchase', answers(undefined, 1000));
    await form.loading.chooseParty({ AccountID: shop.vendor });
    form.VVDTO.TDTO.DocNo = `${goods} ${place}`;
    const [row] = form.BDList;
    await form.rows.choose(row, { ProductID: shop.goods[goods] });
    if (goods === 'in two warehouses') await form.stock.OpenPopup(row);
    else if (!goods.endsWith('batches')) form.rows.ColQtyChanged(row, (target) => (target.Qty = 1000));
    await form.rows.calculated();
    await save(shop, form);
  }
}
