import { TestBed } from '@angular/core/testing';
import { Ask } from '../../../../core/ask.ts';
import { VoucherService } from '../../../../core/calls/voucher-service.ts';
import { idOf } from '../../../../core/constants/screens.ts';
import { type KindName, voucherKinds } from '../../../../core/constants/voucher-kinds.ts';
import { BatchDTO } from '../../../../core/records/masters.ts';
import { type Data, isOn } from '../../../../kit/data.ts';
import { bare } from '../../../../kit/live.ts';
import type { Questions } from '../questions.ts';
import { VoucherFormEngine } from '../voucher-form-engine.ts';
import { type Chain, returned } from './mechanisms.testing.ts';
import type { Shop } from './shop.testing.ts';

/** Opens the screen of a document, as its page does. */
async function open(name: KindName, questions: Partial<Questions> = {}): Promise<VoucherFormEngine> {
  const kind = voucherKinds[name];
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(kind, questions as Questions));
  form.HasRowGrid = true;
  Object.assign(form.VVDTO, { ScreenID: idOf(kind.screens[0]), IsPOSMode: !!kind.pos });
  await form.start.InitializeValues();
  await form.start.LoadAllComboValues();
  return form;
}

/** What a clerk answers when the program asks. All open lines are taken over, or so many pieces of them. */
function answers(chain: Chain | undefined, pieces: number, takesOver = false): Partial<Questions> {
  const [ask, service] = [TestBed.inject(Ask), TestBed.inject(VoucherService)];
  return {
    pending: async ({ state, lines, rows }) => {
      if (!takesOver) return undefined;
      // The newest document is the one of this chain.
      const last = lines.toSorted((one, other) => other.BillingID - one.BillingID)[0];
      const taken = [{ ...last, ImportQty: pieces }];
      const done = await ask(service.PendingItemsValidateAndProceed(state, taken, rows));
      return done && { rows: done.BDCombo, state: done.VVDTO, batches: done.BatchCombo };
    },
    batches: async ({ state, row, batches, picks, take }) => {
      const own = batches.filter((batch) => batch.BillingID === row.BillingID);
      const opened = await ask(service.LoadInitialBatchValues(state, { IsPOSMode: !!picks }, own, [row]));
      const chosen: Data[] = bare(opened!.BatchCombo);
      // A purchase brings two new batches, a sale takes from one that has enough, or from both.
      const list = opened!.BVDTO.IsOutward
        ? taken(chain!, chosen, picks ? 1 : pieces)
        : [50, 70].map((PurchaseRate, index) => ({
            ...BatchDTO(),
            ProductID: row.ProductID,
            BillingID: row.BillingID,
            SNo: index + 1,
            BatchName: `T-${PurchaseRate}`,
            Qty: pieces / 2,
            PurchaseRate,
            CostRate: PurchaseRate,
            SalesRate: 100,
          }));
      const done = await ask(service.BatchValidateAndProceed(state, opened!.BVDTO, batches, list));
      return (await take(done?.BatchCombo ?? [])) || undefined;
    },
    payments: async ({ state, payments }) => {
      const due = { TxtAmountText: state.TDTO.Amount };
      const offered = await ask(service.LoadInitialMOPValues(due, state, payments));
      const rows = offered!.BMPCombo.map((row: Data) => ({
        ...bare(row),
        Amount: row.ModeOfPaymentName === 'Card' ? state.TDTO.Amount : 0,
      }));
      const done = await ask(service.SaveMOPDetails(due, state, rows));
      return done && { payments: done.BMPCombo, state: done.VVDTO };
    },
    print: async () => undefined,
  };
}

/** So many pieces of the batches that lie there, and what is free with them. */
function taken({ goods, free }: Chain, lying: readonly Data[], pieces: number): Data[] {
  const [first, second] = lying.filter((batch) => batch.Stock >= pieces);
  const Free = free === 'a piece' ? 1 : 0;
  if (goods === 'in batches' || pieces === 1) return [{ ...first, Qty: pieces, Free }];
  return [
    { ...first, Qty: 2, Free },
    { ...second, Qty: pieces - 2 },
  ];
}

const codes = {
  plain: 'PLAIN',
  'in batches': 'TRACKED',
  'in two batches': 'TRACKED',
  'in boxes': 'PACKED',
  'a service': 'FITTING',
};
const billTypes = { later: 'CREDIT', 'in cash': 'CASH', 'by card': 'OTHERS' } as const;

/** Writes a document with so many pieces, as a clerk types it, up to the save. */
async function type(
  shop: Shop,
  name: KindName,
  chain: Chain,
  pieces: number,
  isNew = true,
): Promise<VoucherFormEngine> {
  const form = await open(name, answers(chain, pieces, !isNew));
  const { rows, header, discounts } = form;
  const settled = () => rows.calculated();
  const party = { AccountID: shop.parties[chain.party] };
  const isMistaken = chain.chosen === 'after another party';
  if (isMistaken) await form.loading.chooseParty({ AccountID: shop.stranger });
  if (!isMistaken || !isNew) await form.loading.chooseParty(party);
  if (form.kind.ledger && !form.kind.pos) {
    form.VVDTO.BMDTO.BillType = billTypes[chain.paid];
    header.BillTypeChanged();
  }
  if (!isNew) {
    // Goods that were only ordered have yet to be chosen from their batches.
    const isDivided = ({ BillingID }: Data) => form.BatchList.some((batch) => batch.BillingID === BillingID);
    for (const row of rows.filled()) if (row.EnableBatchPopup && !isDivided(row)) await form.stock.OpenPopup(row);
    return form;
  }
  if (chain.currency === 'dollars') {
    form.VVDTO.TDTO.CurrencyID = shop.dollar;
    await header.OnCurrencyChanged();
  }
  form.VVDTO.BMDDTO.Taxation = ['on top', 'in the rates', 'under LUT'].indexOf(chain.tax);
  await header.TaxationChanged();
  if (chain.price === 'of a list') {
    form.VVDTO.BMDDTO.PricelistID = shop.list;
    await rows.RecalculateAllDetails();
  }
  if (form.kind.pos) {
    // Over the counter each piece is scanned.
    for (let piece = 0; piece < pieces; piece++) form.counter.take(codes[chain.goods]);
    await vi.waitFor(() => expect([rows.filled()[0]?.Qty, ...shop.said]).toEqual([pieces]), 10_000);
  } else await rows.choose(form.BDList[0], { ProductID: shop.goods[chain.goods] });
  await settled();
  const row = form.BDList[0];
  if (chain.goods === 'in boxes') {
    rows.CalculateAllValues(row, (target) => (target.UnitID = shop.box), form.VVDTO.ColUnitID);
    await settled();
  }
  if (chain.price === 'typed') {
    const Rate = chain.currency === 'dollars' ? 1.5 : 120;
    rows.CalculateAllValues(row, (target) => (target.Rate = Rate), form.VVDTO.ColRate);
    await settled();
  }
  const isDivided = isOn(row.EnableBatchPopup);
  if (isDivided && (row.Qty !== pieces || form.kind.pos)) await form.stock.OpenPopup(row);
  if (row.Qty !== pieces) rows.ColQtyChanged(row, (target) => (target.Qty = pieces));
  if (chain.free === 'a piece' && !isDivided) rows.ColQtyChanged(row, (target) => (target.Free = 1));
  if (chain.discount === 'on the row')
    rows.CalculateAllValues(row, (target) => (target.DiscountRate = 10), form.VVDTO.ColDiscountRate);
  await settled();
  if (chain.discount === 'on the bill') {
    form.VVDTO.BMDTO.CDRate = 5;
    await discounts.rateChanged('CD');
  }
  if (isMistaken) await form.loading.chooseParty(party);
  return form;
}

function addCharges(form: VoucherFormEngine, { charges, currency }: Chain): void {
  if (charges === 'none') return;
  const name = charges === 'a rebate' ? 'Scheme Claim' : 'Freight';
  const charge = form.VVDTO.ExpensesCombo.find(({ OtherCharges }) => OtherCharges === name)!;
  charge.Amount = currency === 'dollars' ? 1 : 80;
  form.totals.BillingSummary();
  form.rows.shareExpenses();
}

export const lastVoucher = ({ books }: Shop) =>
  Number(books.prepare('SELECT max(VouID) AS id FROM vouchers').get()!.id);

async function save(shop: Shop, form: VoucherFormEngine): Promise<number> {
  const before = lastVoucher(shop);
  if (form.kind.pos) await form.counter.save(true);
  else await form.saving.CmdSave_Click();
  expect(shop.said.splice(0).join()).toBe('');
  return lastVoucher(shop) > before ? lastVoucher(shop) : 0;
}

/** Writes the bill of a chain in its own way, and answers its id. */
export async function write(shop: Shop, chain: Chain): Promise<number> {
  const pieces = 4;
  if (chain.rows === 'copied') {
    const first = await type(shop, 'Sale', chain, pieces);
    addCharges(first, chain);
    const source = await save(shop, first);
    const copy = await open('Sale', answers(chain, pieces));
    const how = { ImportMode: true, CopyMode: true, ImportVouID: source, ImportVoucherType: '' };
    await copy.loading.FillDetails(source, how);
    const id = await save(shop, copy);
    await first.loading.FillDetails(source);
    await first.commands.cancelVoucher();
    return id;
  }
  const before = { ordered: 'Sale Order', delivered: 'Sale Challan' } as const;
  const isNew = chain.rows === 'typed' || chain.rows === 'scanned';
  if (!isNew) await save(shop, await type(shop, before[chain.rows], chain, pieces));
  const form = await type(shop, chain.rows === 'scanned' ? 'Counter Sale' : 'Sale', chain, pieces, isNew);
  addCharges(form, chain);
  return save(shop, form);
}

/** Does with a bill what is done afterwards. */
export async function goOn(shop: Shop, chain: Chain, id: number): Promise<void> {
  for (const pieces of returned(chain)) await save(shop, await type(shop, 'Sale Return', chain, pieces, false));
  if (returned(chain).length) return;
  if (chain.then === 'nothing') return;
  const form = await open(chain.rows === 'scanned' ? 'Counter Sale' : 'Sale', answers(chain, 3));
  await form.loading.FillDetails(id);
  if (chain.then === 'cancelled') return form.commands.cancelVoucher();
  await form.commands.CmdEdit_Click();
  const [row] = form.rows.filled();
  if (row.EnableBatchPopup) await form.stock.OpenPopup(row);
  else form.rows.ColQtyChanged(row, (target) => (target.Qty = 3));
  await form.rows.calculated();
  await save(shop, form);
}

/** Opens the documents that were written since again, says once more what stands there, and saves them. */
export async function saveAgain(shop: Shop, since: number): Promise<void> {
  const [ask, service] = [TestBed.inject(Ask), TestBed.inject(VoucherService)];
  const batches: Questions['batches'] = async ({ state, row, batches, take }) => {
    const own = batches.filter((batch) => batch.BillingID === row.BillingID);
    const opened = await ask(service.LoadInitialBatchValues(state, { IsPOSMode: false }, own, [row]));
    const done = await ask(service.BatchValidateAndProceed(state, opened!.BVDTO, batches, bare(opened!.BatchCombo)));
    return (await take(done?.BatchCombo ?? [])) || undefined;
  };
  const written = shop.books.prepare(
    `SELECT VouID, records.data ->> '$.Kind' AS kind FROM vouchers JOIN records ON kind = 'VoucherType' AND id = VoucherTypeID
     WHERE VouID > ? AND NOT IsCancelled`,
  );
  for (const { VouID, kind } of written.all(since)) {
    const form = await open(kind as KindName, { batches, print: async () => undefined });
    await form.loading.FillDetails(Number(VouID));
    await form.commands.CmdEdit_Click();
    for (const row of form.rows.filled())
      if (row.EnableBatchPopup) await form.stock.OpenPopup(row);
      else form.rows.ColQtyChanged(row, () => undefined);
    await form.rows.calculated();
    await save(shop, form);
  }
}

/** Buys what the bills sell: goods in batches come in two, which cost 50 and 70. */
export async function stockUp(shop: Shop): Promise<void> {
  for (const goods of ['plain', 'in batches', 'in boxes'] as const) {
    const form = await open('Purchase', answers(undefined, 1000));
    await form.loading.chooseParty({ AccountID: shop.vendor });
    form.VVDTO.TDTO.DocNo = goods;
    const [row] = form.BDList;
    await form.rows.choose(row, { ProductID: shop.goods[goods] });
    if (goods !== 'in batches') form.rows.ColQtyChanged(row, (target) => (target.Qty = 1000));
    await form.rows.calculated();
    form.InvoiceAmount = form.TotalValue;
    form.header.InvoiceAmountChanged();
    await save(shop, form);
  }
}
