/*
 * Runs a shop through three months of random business and holds its GST returns against figures
 * reckoned beside the program. Steps that touch sales push what a return should say into `told`,
 * which is emptied each month; `sold` and `bills` last the whole quarter, so that later returns
 * and notes find the rate and state of the old invoice. After each month the file is summed by
 * section, state and rate and compared with `told`, then the codes of goods, then the tax ledgers.
 * The quarterly files come last, because that comparison changes the settings and the times of the
 * recorded actions.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { underLut } from '../../../src/app/core/gst-taxes.ts';
import { roundedBefore } from '../../../src/app/core/left-to-pay.ts';
import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayOf, later, today } from '../../basics/time.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startClerk } from '../../testing/clerk.ts';
import { sum } from '../../vouchers/record/sums-of-rows.ts';

/*
 * A shop of Tamil Nadu sells for some months to whoever comes, and takes back. Beside its books stands what somebody would reckon on
 * paper: by the rate of the goods, the state and status of the buyer on the day of his bill, and nothing else.
 */

const home = '33';
/**
 * Rupees for a dollar. The shop's currency and the paper reckoning both take it from here, so 10
 * dollars of goods are expected as 833.70.
 */
const dollarWorth = 83.37;

/**
 * One object stands for a buyer throughout the test, and `move` changes its `state` in place.
 * Whatever must remember the state of an old bill therefore copies the string.
 */
interface Buyer {
  id: number;
  kind: 'consumer' | 'dealer' | 'zone' | 'abroad';
  state: string;
  inDollars?: boolean;
  untaxed?: boolean;
}

/** What a return should tell of some goods. */
interface Told {
  section: string;
  /** Whether its buyer has a GST number. Codes of goods stand in two lists by that. */
  isRegistered: boolean;
  /**
   * The code of the state, not its name, or 96 for buyers abroad. It stays as it was on the day of
   * the bill, even if the buyer moves.
   */
  state: string;
  rate: number;
  taxable: number;
  /**
   * Integrated, central and state tax in one figure, so the paper side need not know how the tax
   * is split. It is negative for what comes back.
   */
  tax: number;
  /** By how much rounding may lead away from it. */
  off: number;
}

/** A line that was sold, with what a piece of it was told by. */
type Sold = Told & { pieces: number };

/** Where an invoice counts, and with it each note that names it. */
type Bill = Pick<Told, 'state'> & { isLarge: boolean };

const isRegistered = ({ kind }: Buyer): boolean => kind === 'dealer' || kind === 'zone';

/**
 * The program's addresses want the name, while returns tell the code. Code 96 is missing since
 * buyers abroad write their own region.
 */
const states: Record<string, string> = { 33: 'Tamil Nadu', 32: 'Kerala', 29: 'Karnataka' };

async function openShop(number: number) {
  const clerk = await startClerk();
  const { store } = clerk;
  // All chances of the shop are drawn from these dice, so a draw added or moved anywhere changes
  // what the later steps get.
  const dice = startDice(number * 7919);
  // A value listed twice comes twice as often: [0, 0, 7.5] gives a discount about once in three.
  // The list must not be empty, so callers with a list from the database look at its length first.
  const oneOf = <Item>(list: readonly Item[]): Item => list[dice(list.length)];
  const { LocationID } = store.put('Location', { LocationName: 'Palani' });
  store.put('LocationCompany', { CompanyID: 1, LocationID, State: states[home], GSTNo: '33AABFS4821K1ZA' });
  clerk.goTo(LocationID);
  const { CurrencyID } = store.put('Currency', { CurrencyName: 'US Dollar', DefaultRate: dollarWorth });
  // Buyers abroad are billed in dollars at the desk and bring goods back there, so both kinds of
  // voucher must allow a currency. The other settings are kept by the spread.
  for (const name of ['GST Invoice', 'Sales Return']) {
    const { VoucherTypeID } = store.find('VoucherType', name)!;
    const settings = store.list('VoucherSettings').find((own) => own.VoucherTypeID === VoucherTypeID)!;
    store.put('VoucherSettings', { ...settings, EnableMultipleCurrency: true });
  }
  const party = (AccountName: string, State: string, Detail: Data = {}, Country = 'India'): number =>
    store.put('Account', { AccountName, GroupID: 22, Detail, Addresses: [{ City: 'Somewhere', State, Country }] })
      .AccountID;
  const zone = { GSTNo: '33AADFL6612M1ZA', RegistrationType: 'SEZ' };
  // The order matters: `move` takes the second one, and a month without registered buyers takes
  // the first two, who must both be consumers.
  const buyers: Buyer[] = [
    { id: party('Neighbour', states[33]), kind: 'consumer', state: '33' },
    { id: party('Mover', states[32]), kind: 'consumer', state: '32' },
    { id: party('Dealer', states[29], { GSTNo: '29AABCR1718E1ZL' }), kind: 'dealer', state: '29' },
    { id: party('Shop', states[33], { GSTNo: '33AAUFA5530B1ZS' }), kind: 'dealer', state: '33' },
    { id: party('Zone', states[33], zone), kind: 'zone', state: '33' },
    {
      id: party('Zone, untaxed', states[33], { ...zone, Taxation: underLut }),
      kind: 'zone',
      state: '33',
      untaxed: true,
    },
    { id: party('Ceylon', 'Western', { CurrencyID }, 'Sri Lanka'), kind: 'abroad', state: '96', inDollars: true },
    {
      id: party('Doha', 'Doha', { CurrencyID, Taxation: underLut }, 'Qatar'),
      kind: 'abroad',
      state: '96',
      inDollars: true,
      untaxed: true,
    },
  ];
  // Two articles share the rate of 18, so that a return has to add up different goods under one
  // rate. The index keeps their names and codes apart.
  const goods = [0, 5, 18, 18, 40].map((rate, index) => {
    const GSTClassID = { 0: 1, 5: 2, 18: 4, 40: 6 }[rate];
    // Spread after the model, these win over its id, name, code and tax class. The alias is what
    // `exchange` scans at the counter.
    const own = { ProductID: 0, ProductName: `Goods ${index}`, AliasName: `G-${index}`, GSTClassID };
    const model = withRatesAt(store, store.get('Product', 1)!, 1, { MRP: 0 });
    return { id: store.put('Product', { ...model, ...own }).ProductID as number, code: own.AliasName, rate };
  });

  const account = (GroupID: number, Detail: Data = {}): number =>
    store.put('Account', { AccountName: `Account of ${GroupID}, ${Detail.RegistrationType}`, GroupID, Detail })
      .AccountID;
  const expense = account(accountGroups.otherIncome);
  // Three kinds of supplier, of whom the unregistered one has no number. What they deliver is
  // never put into `told`.
  const suppliers = ['Regular', 'Composition', 'Unregistered'].map((RegistrationType) =>
    account(accountGroups.vendors, {
      RegistrationType,
      GSTNo: RegistrationType === 'Unregistered' ? '' : '33AAUFA5530B1ZS',
    }),
  );

  // Steps and checks share this one array, so it may be emptied but not replaced.
  const told: Told[] = [];
  // By the BillingID of the sold row, which is also how pending goods name the row they came from.
  const sold = new Map<number, Sold>();
  const bills = new Map<unknown, Bill>();

  return { ...clerk, dice, oneOf, buyers, goods, suppliers, expense, told, sold, bills, LocationID };
}
type Shop = Awaited<ReturnType<typeof openShop>>;

/**
 * Half past six in UTC is noon in India, so the day is the same by either clock.
 */
const dated = (day: string) => ({ VouDate: `${day}T06:30:00.000Z` });

/** Saves what is on a screen, and answers the id. Whatever is refused fails the test with its words. */
async function save({ ask, database }: Shop, body: Data): Promise<{ id: number; amount: number }> {
  // Reckons the total as the screen would: net amounts of the rows, plus charges, less what
  // deposits have rounded before. The sum goes into a copy of the header, and the body that came
  // in stays as it was.
  const { ExpensesCombo = [], Deposits = [] } = body.VVDTO;
  const total = sum(body.BDList, 'NetAmount') + sumOfCharges(ExpensesCombo) - roundedBefore(Deposits, body.BDList);
  const isForeign = (body.VVDTO.TDTO.ForexRate ?? 1) !== 1;
  // Bills in rupees are rounded to the whole rupee, those in a currency to its hundredth: 1234.56
  // becomes 1235 in rupees and stays 1234.56 in dollars. A missing rate counts as rupees.
  const Amount = isForeign ? Math.round(total * 100) / 100 : Math.round(total);
  const VVDTO = { ...body.VVDTO, TDTO: { ...body.VVDTO.TDTO, Amount } };
  const reply = await ask('SaveVoucher', { ...body, VVDTO });
  expect(reply.Message).toBe('');
  const id = reply.Transaction.VouID;
  // The amount is read from the saved row, so that `sell` judges the size of an invoice by what
  // the books hold.
  return { id, amount: Number(database.prepare('SELECT Amount FROM vouchers WHERE VouID = ?').get(id)!.Amount) };
}

/** Sells some goods, at the desk or over the counter, with whatever discounts and charges there may be. */
async function sell(shop: Shop, day: string): Promise<void> {
  // Draws a bill, types and saves it, then reckons the same bill from the drawn numbers alone.
  // Nothing that the program worked out enters the expected values, except the saved amount that
  // decides whether an invoice is large.
  const { ask, dice, oneOf, buyers, goods, told, sold, bills, type, database } = shop;
  const isCounter = dice(3) === 0;
  const buyer = oneOf(buyers.filter(({ kind }) => !isCounter || kind === 'consumer'));
  // An untaxed buyer never gets prices with tax inside, as the same field then carries his kind of
  // taxation.
  const inclusive = !buyer.untaxed && dice(2) === 0;
  const [rowOff, billOff] = [oneOf([0, 0, 7.5]), oneOf([0, 0, 3])];
  // Pieces come in ones, tens or lots of 150, so that some bills pass the limit for large invoices
  // and others stay far below.
  const size = oneOf([1, 10, 150]);
  // One to three lines or one to twelve, and the same article may come twice. Rates run from 1.00
  // to 1000.99.
  const chosen = Array.from({ length: 1 + dice(oneOf([3, 12])) }, () => {
    const Rate = 1 + dice(100_000) / 100;
    return { ...oneOf(goods), Qty: 1 + dice(9) * size, Rate };
  });
  const { VVDTO, BDList } = await type(isCounter ? 'Counter Sale' : 'GST Invoice', buyer.id, {
    header: dated(day),
    bill: { CDRate: billOff },
    details: { Taxation: buyer.untaxed ? underLut : Number(inclusive) },
    goods: chosen.map(({ id, Qty, Rate }) => [
      id,
      Qty,
      { Rate, IsRateTyped: true, DiscountRate: rowOff, DiscountBy: 'DiscountRate' },
    ]),
  });
  const worth = sum(BDList, 'NetAmount');
  // Each is there about once in three bills. The deduction is a whole percentage of the goods, up
  // to nine: 2000 at 7 gives 14000 / 100 = 140.
  const [freight, less] = [dice(3) ? 0 : 1 + dice(500) / 10, dice(3) ? 0 : Math.round(worth * dice(10)) / 100];
  for (const charge of VVDTO.ExpensesCombo)
    charge.Amount = charge.AddLess === '-' ? less : charge.OtherCharges === 'Freight' ? freight : 0;
  // The charges were just written into the header, and the rows must be reckoned anew before
  // saving. It is these new rows that are saved, not the typed ones.
  const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(BDList) });
  const { id, amount } = await save(shop, { VVDTO, BDList: BDCombo });

  const forex = buyer.inDollars ? dollarWorth : 1;
  // Only a consumer of another state can have a large invoice, and the amount must be above the
  // limit: exactly 100000 still counts as small.
  const isLarge = buyer.kind === 'consumer' && buyer.state !== home && amount > 100_000;
  const section = { dealer: 'b2b', zone: 'b2b', abroad: 'exp', consumer: isLarge ? 'b2cl' : 'b2cs' }[buyer.kind];
  bills.set(id, { state: buyer.state, isLarge });
  // What each line is worth without tax and charges. Ten pieces at 118 make 1180, less 7.5 % is
  // 1091.50, less 3 % is 1058.755; with 18 % tax inside, 897.25 remain.
  const worths = chosen.map(({ Qty, Rate, rate }) => {
    const paid = Qty * Rate * (1 - rowOff / 100) * (1 - billOff / 100);
    return inclusive ? paid / (1 + rate / 100) : paid;
  });
  const whole = worths.reduce((total, own) => total + own, 0);
  // A deduction eats up the freight but goes no further: freight of 30 with 50 off adds nothing
  // and takes nothing from the goods.
  const charges = Math.max(0, freight - less);
  // Rows are matched with the drawn lines by position, so they must come in the order of their
  // serial numbers.
  const lines = database.prepare('SELECT BillingID FROM items WHERE VouID = ? ORDER BY SNo').all(id);
  chosen.forEach(({ rate, Qty }, index) => {
    const taxRate = buyer.untaxed ? 0 : rate;
    // Without tax a line belongs to the nil section, unless the buyer is a zone or abroad; those
    // keep their own section at rate 0. The leeway is 0.05 for a bill in rupees and about 2.52 for
    // one in dollars, since a rounded cent weighs more there.
    const tell = (taxable: number): Told => ({
      section: !taxRate && buyer.kind !== 'zone' && buyer.kind !== 'abroad' ? 'nil' : section,
      isRegistered: isRegistered(buyer),
      state: buyer.state,
      rate: taxRate,
      taxable: taxable * forex,
      tax: (taxable * taxRate * forex) / 100,
      off: 0.03 * forex + 0.02,
    });
    // Charges are spread by worth: 30 over lines of 100 and 200 adds 10 and 20. The next line
    // keeps the goods without them, so what comes back later takes no freight with it.
    told.push(tell(worths[index] + (charges * worths[index]) / whole));
    sold.set(Number(lines[index].BillingID), { ...tell(worths[index]), pieces: Qty });
  });
}

/** So much of a sold line is told as coming back. Notes stand by themselves where the invoice did. */
function tellBack({ told, sold }: Shop, line: number, pieces: number): void {
  const { section, ...own } = sold.get(line)!;
  // Sections that are not named here, such as b2cs and nil, have no list of notes. What comes back
  // is taken off within the section itself.
  const notes: Record<string, string> = { b2b: 'cdnr', exp: 'cdnur', b2cl: 'cdnur' };
  // Three pieces of twelve that were sold for 1200 are told as -300, with tax in the same share.
  const [part, sign] = [pieces / own.pieces, -1];
  told.push({
    ...own,
    section: notes[section] ?? section,
    taxable: own.taxable * part * sign,
    tax: own.tax * part * sign,
    // What was sold in dollars may come back in rupees, at a price in whole paise.
    off: own.off + 0.02 + (section === 'exp' ? 0.005 * pieces : 0),
  });
}

/** A customer brings some of his goods to the desk, or whatever he has bought in one state. */
async function takeBack(shop: Shop, day: string, buyer = shop.oneOf(shop.buyers), isAll = false): Promise<void> {
  const { ask, dice, type } = shop;
  const begun = await type('Sales Return', buyer.id, { header: dated(day) });
  const { ReportData, VVDTO } = await ask('LoadVoucherAccountComboValues', { VVDTO: begun.VVDTO, BDJSON: '[]' });
  // One return is for bills of one state.
  const [first] = (ReportData as Data[]).toSorted(() => dice(3) - 1);
  if (!first) return;
  const state = shop.sold.get(first.BillingID)?.state;
  // The first line always comes along, and others of its state about once in three. Each brings at
  // least one piece and no more than is pending, or all that is pending when everything goes back.
  const lines = (ReportData as Data[])
    .filter((line) => shop.sold.get(line.BillingID)?.state === state && (isAll || line === first || dice(3) === 0))
    .map((line): Data => ({ ...line, ImportQty: isAll ? line.Pending : 1 + dice(line.Pending) }));
  const reply = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData: lines, BDJSON: '[]' });
  expect(reply.Message).toBe('');
  await save(shop, { VVDTO: reply.VVDTO, BDList: reply.BDCombo });
  // Told only after saving, at the rate and state of the old sale rather than those of today.
  for (const { BillingID, ImportQty } of lines) tellBack(shop, BillingID, ImportQty);
}

/** Somebody without a GST number brings an article to the counter, and may take another one with him. */
async function exchange(shop: Shop, day: string): Promise<void> {
  const { ask, database, dice, oneOf, buyers, goods, told, sold, bills, type } = shop;
  const buyer = oneOf(buyers.filter(({ kind }) => kind === 'consumer' || kind === 'abroad'));
  const inclusive = !buyer.untaxed && dice(2) === 0;
  const details = { Taxation: buyer.untaxed ? underLut : Number(inclusive) };
  const begun = await type('Counter Sale', buyer.id, { header: dated(day), details });
  // Each scan starts with an empty list of sold lines, so an offer from an earlier scan is not
  // sent along again.
  const scan = (VVDTO: Data, CmbTypeText: string, code: string, rows: readonly Data[] = []): Promise<Data> =>
    ask('POSSelectProduct', {
      VVDTO: { ...VVDTO, SoldLines: [], CmbTypeText, TxtProductCodeText: code },
      BDListJSON: rows,
      BatchInwardJSON: [],
    });
  let reply = await scan(begun.VVDTO, 'RETURN', oneOf(goods).code);
  expect(reply.Message).toBe('');
  const [line] = reply.VVDTO.SoldLines ?? [];
  // The program may offer earlier sales of the scanned article. The first one is taken, with one
  // piece.
  if (line) {
    const asked = { VVDTO: reply.VVDTO, ListOfRData: [{ ...line, ImportQty: 1 }], BDJSON: [] };
    reply = await ask('PendingItemsValidateAndProceed', asked);
    expect(reply.Message).toBe('');
  }
  const [back] = reply.BDCombo ?? [];
  // If no row names an earlier sale there is nothing to give back, and the visit ends with nothing
  // saved or told.
  if (!back?.RefBillingID) return;
  if (dice(2)) reply = await scan(reply.VVDTO, 'SALES', oneOf(goods).code, reply.BDCombo);
  const { id } = await save(shop, { VVDTO: { ...reply.VVDTO, SoldLines: [] }, BDList: reply.BDCombo });
  tellBack(shop, back.RefBillingID, 1);
  bills.set(id, { state: buyer.state, isLarge: false });
  // Rows with a negative quantity are the returned piece, which `tellBack` has told already. Only
  // the new article is left.
  for (const { BillingID, GSTRate, data } of database
    .prepare('SELECT BillingID, GSTRate, data FROM items WHERE VouID = ? AND Qty > 0')
    .all(id)) {
    const { Rate } = JSON.parse(String(data));
    const rate = buyer.untaxed ? 0 : Number(GSTRate);
    // One piece without discount or charges, so the rate is the whole price: 118 with 18 % inside
    // gives 100.
    const taxable = inclusive ? Rate / (1 + rate / 100) : Rate;
    const section = { dealer: 'b2b', zone: 'b2b', abroad: 'exp', consumer: 'b2cs' }[buyer.kind];
    const isNil = !rate && buyer.kind !== 'zone' && buyer.kind !== 'abroad';
    const own = {
      section: isNil ? 'nil' : section,
      isRegistered: false,
      state: buyer.state,
      rate,
      taxable,
      tax: (taxable * rate) / 100,
      off: 0.05,
    };
    told.push(own);
    // The new article may itself be brought back in a later step.
    sold.set(Number(BillingID), { ...own, pieces: 1 });
  }
}

/** Some work is billed without goods, or an invoice is corrected by a note that names it. */
async function write(shop: Shop, day: string): Promise<void> {
  const { ask, database, dice, oneOf, buyers, expense, bills, told, type, LocationID } = shop;
  const buyer = oneOf(buyers);
  const invoices = database
    .prepare(
      `SELECT VouID, FullNo FROM vouchers WHERE AccountID = ? AND LocationID = ? AND GSTTrade = 'Sale' AND Amount > 0`,
    )
    .all(buyer.id, LocationID);
  // About half of the papers name an earlier invoice of this buyer. Without any invoice the paper
  // stands by itself.
  const invoice = dice(2) && invoices.length ? oneOf(invoices) : undefined;
  const name = invoice && dice(2) ? 'GST Inward' : 'GST Outward';
  // In this test 8 is a bill of its own, 7 a note that lowers an invoice and 9 one that raises it.
  // The sign below hangs on the 7.
  const GSTStatType = !invoice ? 8 : name === 'GST Inward' ? 7 : 9;
  const { VVDTO } = await type(name, buyer.id, {
    header: { ...dated(day), GSTStatType, ContraID: expense, DocNo: String(invoice?.FullNo ?? '') },
  });
  const TaxableAmount = (1 + dice(500_000)) / 100;
  // Rounded to the paisa: 123.45 at 18 % is 2222.1 paise, so 22.22. The expected tax further down
  // is left unrounded, which its leeway allows for.
  const tax = Math.round(TaxableAmount * 18) / 100;
  const row = { SNo: 1, HSNCode: '998314', GSTClassID: 4, TaxableAmount, IGSTAmount: tax };
  const reply = await ask('SaveVoucher', { VVDTO, BDList: [row] });
  expect(reply.Message).toBe('');

  const rate = buyer.untaxed ? 0 : 18;
  // A note follows its invoice, not the buyer: if he was billed in Kerala and lives at home by
  // now, it still tells 32.
  const bill = bills.get(invoice?.VouID) ?? { state: buyer.state, isLarge: false };
  if (!invoice) bills.set(reply.Transaction.VouID, bill);
  const sign = GSTStatType === 7 ? -1 : 1;
  // A note to a consumer stands by itself only where its invoice was large; otherwise it goes into
  // the sums of b2cs. No nil is needed here, for the untaxed buyers are zones or abroad.
  const sections = {
    consumer: bill.isLarge ? 'cdnur' : 'b2cs',
    dealer: invoice ? 'cdnr' : 'b2b',
    zone: invoice ? 'cdnr' : 'b2b',
    abroad: invoice ? 'cdnur' : 'exp',
  };
  told.push({
    section: sections[buyer.kind],
    isRegistered: isRegistered(buyer),
    state: bill.state,
    rate,
    taxable: TaxableAmount * sign,
    tax: (TaxableAmount * rate * sign) / 100,
    off: 0.03,
  });
}

/** Goods come from a supplier, who may charge tax or not. */
async function buy(shop: Shop, day: string): Promise<void> {
  const { dice, oneOf, goods, suppliers, type } = shop;
  const Rate = (1 + dice(50_000)) / 100;
  const bought = [1, 2].map((): [number, number, Data] => [oneOf(goods).id, 1 + dice(50), { Rate, IsRateTyped: true }]);
  const header = { ...dated(day), DocNo: `B-${dice(1_000_000)}` };
  // Nothing is told: a purchase that slipped into the sales of a return would show up as a
  // difference or as a sum left over.
  await save(shop, await type('Purchase', oneOf(suppliers), { header, goods: bought }));
}

/** The consumer who moves around crosses the border of the state. */
async function move({ buyers, store }: Shop): Promise<void> {
  const mover = buyers[1];
  // Object and stored account must change together, since the first feeds the paper and the second
  // the program. Older bills keep the code they were told with.
  mover.state = mover.state === home ? '32' : home;
  const account = store.get('Account', mover.id)!;
  store.put('Account', { ...account, Addresses: [{ ...account.Addresses[0], State: states[mover.state] }] });
}

/** Somebody opens an old paper, and saves it as it is. */
async function look({ ask, database, dice, open, LocationID }: Shop): Promise<void> {
  const papers = database.prepare('SELECT VouID FROM vouchers WHERE LocationID = ?').all(LocationID);
  if (!papers.length) return;
  const { references, ...paper } = await open(Number(papers[dice(papers.length)].VouID));
  // The references go back under another name than they came with. Nothing is told, because saving
  // a paper unchanged must leave the return as it was.
  const reply = await ask('SaveVoucher', { ...paper, ListOfOutstandingsDTO: references });
  expect(reply.Message).toBe('');
}

/**
 * Chosen evenly, so repeating a step makes it more frequent: a sale comes four times in thirteen,
 * a move once.
 */
const steps = [sell, sell, sell, sell, takeBack, takeBack, exchange, exchange, write, write, buy, move, look];

async function fileOf({ ask, data }: Shop, RptDTO: Data, byQuarter = false): Promise<Data> {
  const reply = await ask('CmdResendClick', { ScreenID: idOf('GSTReports'), RptDTO, IsPOS: byQuarter });
  expect(reply.Message).toBe('');
  return JSON.parse(readFileSync(join(data, reply.APIURL.replace('Files', 'files')), 'utf8'));
}

/** Who files by quarters sends each bill of a registered buyer with its month, and what he sold to others at the end. */
async function compareQuarter(shop: Shop): Promise<void> {
  const { database, store } = shop;
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, GST_QRMP_Applicable: true } });
  // Some bills are entered when the file of their month was sent already.
  const isLate = 'VouID % 5 = 0';
  const dayOfBill = '(SELECT VouDate FROM vouchers WHERE VouID = actions.VouID)';
  // Timely bills are recorded at noon of their own day, late ones on the 14th of the month after:
  // a bill of 20 October gets 14 November. The files are asked for only after this.
  database.exec(`UPDATE actions SET At = ${dayOfBill} || 'T12:00:00' WHERE NOT ${isLate};
    UPDATE actions SET At = date(${dayOfBill}, 'start of month', '+1 month', '+13 days') || 'T09:00:00' WHERE ${isLate}`);
  // Late bills of December are not among them, as the last file covers that month anyway.
  const late = database.prepare(`SELECT FullNo FROM vouchers WHERE ${isLate} AND VouDate < '2026-12-01'`).all();
  const tooLate = new Set(late.map(({ FullNo }) => FullNo));
  const quarter = { FromDate: '2026-10-01T00:00:00', ToDate: '2026-12-31T00:00:00' };
  const whole = await fileOf(shop, quarter);
  const last = await fileOf(shop, quarter, true);
  const first = [
    await fileOf(shop, { ...quarter, ToDate: '2026-10-31T00:00:00' }, true),
    await fileOf(shop, { FromDate: '2026-11-01T00:00:00', ToDate: '2026-11-30T00:00:00' }, true),
  ];
  const registered = (files: Data[]): Data[] =>
    files
      .flatMap(({ b2b = [], cdnr = [] }) => [...b2b, ...cdnr])
      .flatMap(({ inv = [], nt = [] }: Data) => [...inv, ...nt]);
  const inOrder = (bills: Data[]) => bills.map((bill) => JSON.stringify(bill)).sort();
  // A late bill of October or November must be missing from its month's file and stand in the last
  // one. It is taken out here, so if the last file lacks it the comparison fails.
  const sent = registered(first).filter(({ inum, nt_num }) => !tooLate.has(inum ?? nt_num));
  // The order of bills does not matter, but none may be missing, doubled or changed.
  expect(inOrder([...sent, ...registered([last])])).toEqual(inOrder(registered([whole])));
  const parts = ['gstin', 'fp', 'version', 'hash', 'b2b', 'cdnr'];
  // The files of the first two months may have these parts and no others, so sales to consumers
  // must not appear there.
  for (const file of first) expect(parts).toEqual(expect.arrayContaining(Object.keys(file)));
  // The registered bills were compared above, so both sides get the same ones here and all other
  // parts must be equal.
  expect({ ...last, b2b: whole.b2b, cdnr: whole.cdnr }).toEqual({ ...whole, b2b: whole.b2b, cdnr: whole.cdnr });
}

/** What the file tells, by section, place of supply and rate: taxable value and tax. */
function sumsOf(file: Data): Map<string, number[]> {
  const sums = new Map<string, number[]>();
  const count = (section: string, state: string, item: Data, sign = 1) => {
    // Some sections wrap the figures of an item in `itm_det`, others hold them directly. A tax
    // that is not named counts as zero.
    const { rt, txval, iamt = 0, camt = 0, samt = 0 } = item.itm_det ?? item;
    // Gives keys like `b2b,29,18`. The test builds its own in the same form, so both must change
    // together.
    const key = [section, state, rt].join();
    const [taxable, tax] = sums.get(key) ?? [0, 0];
    sums.set(key, [taxable + txval * sign, tax + (iamt + camt + samt) * sign]);
  };
  for (const { inv } of file.b2b ?? [])
    for (const { pos, itms } of inv) for (const item of itms) count('b2b', pos, item);
  for (const { pos, inv } of file.b2cl ?? [])
    for (const { itms } of inv) for (const item of itms) count('b2cl', pos, item);
  for (const { inv } of file.exp ?? []) for (const { itms } of inv) for (const item of itms) count('exp', '96', item);
  for (const { nt } of file.cdnr ?? [])
    for (const { ntty, pos, itms } of nt) for (const item of itms) count('cdnr', pos, item, ntty === 'C' ? -1 : 1);
  for (const { ntty, pos = '96', itms } of file.cdnur ?? [])
    for (const item of itms) count('cdnur', pos, item, ntty === 'C' ? -1 : 1);
  for (const item of file.b2cs ?? []) count('b2cs', item.pos, item);
  // Nil sales are told without state or rate, which makes the key `nil,,0`. The test drops the
  // state of such lines for that reason.
  for (const { nil_amt } of file.nil?.inv ?? []) count('nil', '', { rt: 0, txval: nil_amt });
  return sums;
}

/** Both lists of codes tell the same sums at each rate, and none is empty that the portal wants. */
function compareCodes(hsn: Data = { hsn_b2b: [], hsn_b2c: [] }, told: readonly Told[], month: string): void {
  for (const [name, isOfRegistered] of [
    ['hsn_b2b', true],
    ['hsn_b2c', false],
  ] as const) {
    const own = told.filter((line) => line.isRegistered === isOfRegistered);
    // Nil sales to anybody call for the list of registered buyers too, even when no such buyer
    // came.
    const isWanted = own.length > 0 || (isOfRegistered && told.some(({ section }) => section === 'nil'));
    expect(hsn[name].length > 0, `${month} ${name} has rows`).toBe(isWanted);
    // Rates are gathered from both sides, so one that only the file has is checked against zero.
    // The `??` keeps a rate of 0.
    for (const rate of new Set([...own, ...hsn[name]].map((line) => line.rate ?? line.rt))) {
      const due = own.filter((line) => line.rate === rate);
      const rows = (hsn[name] as Data[]).filter(({ rt }) => rt === rate);
      const off = [
        sum(rows, 'txval') - sum(due, 'taxable'),
        ['iamt', 'camt', 'samt'].reduce((total, tax) => total + sum(rows, tax), 0) - sum(due, 'tax'),
      ];
      for (const one of off)
        expect(Math.abs(one), `${month} ${name} at ${rate} %`).toBeLessThanOrEqual(sum(due, 'off') + 0.01);
    }
  }
}

// The number in the title is the one that starts the dice, so it tells which run has failed.
test.each([1, 2, 3, ...freshNumbers])(
  'the returns of a quarter tell what paper does, and the ledgers agree (%d)',
  async (number) => {
    const shop = await openShop(number);
    onTestFinished(shop.stop);
    const { ask, database, dice, told, store, LocationID } = shop;
    const months = ['2026-10', '2026-11', '2026-12'];
    for (const month of months) {
      told.length = 0;
      // In the running month no bill is dated after today. Other months stop at the 30th, which
      // all three have.
      const last = month === today().slice(0, 7) ? Number(today().slice(8)) : 30;
      // In some months nobody comes who has a GST number, and in some all of these bring back what they have.
      const visitors = { ...shop, buyers: dice(4) ? shop.buyers : shop.buyers.slice(0, 2) };
      for (let at = 0; at < 14; at++) {
        // Days never go backwards, so goods do not come back before they were sold. With 30 days
        // the fourteen steps run from the 1st to the 28th.
        const day = `${month}-${String(1 + Math.floor((at * last) / 14)).padStart(2, '0')}`;
        await steps[dice(steps.length)](visitors, day);
      }
      if (!dice(3))
        for (const buyer of shop.buyers.filter(isRegistered)) await takeBack(shop, `${month}-${last}`, buyer, true);
      // Four days after the 28th lie in the next month, whatever its length. For November that is
      // 2 December, cut to the 1st, and the day before is 30 November.
      const end = later(`${month}-28`, 4).slice(0, 8) + '01';
      const period = { FromDate: `${month}-01T00:00:00`, ToDate: `${later(end, -1)}T00:00:00` };
      const file = await fileOf(shop, period);
      const sums = sumsOf(file);
      for (const [key, own] of Map.groupBy(told, ({ section, state, rate }) =>
        [section, section === 'nil' ? '' : state, rate].join(),
      )) {
        // A sum that the file leaves out counts as zero, which is right where returns cancel the
        // sales.
        const [taxable, tax] = sums.get(key) ?? [0, 0];
        const off = sum(own, 'off');
        const due = [sum(own, 'taxable'), sum(own, 'tax')];
        expect(Math.abs(taxable - due[0]), `${month} ${key}: ${taxable} for ${due[0]}`).toBeLessThanOrEqual(off);
        expect(Math.abs(tax - due[1]), `${month} ${key}: tax ${tax} for ${due[1]}`).toBeLessThanOrEqual(off);
        // What has been compared is taken away, so whatever remains was in the file without any
        // paper for it.
        sums.delete(key);
      }
      expect([...sums]).toEqual([]);
      compareCodes(file.hsn, told, month);

      const form: Data[] = (await ask('report', { ScreenID: idOf('GSTForm3B' satisfies Screen), RptDTO: period }))
        .ReportData;
      const { IGST, CGST, SGST } = defaultLedgers(store);
      const ledger = (account: number): number =>
        Number(
          database
            .prepare(
              `SELECT round(total(Credit - Debit), 2) AS owed FROM postings JOIN vouchers USING (VouID)
             WHERE postings.AccountID = ? AND LocationID = ? AND postings.VouDate BETWEEN ? AND ?`,
            )
            .get(account, LocationID, dayOf(period.FromDate), dayOf(period.ToDate))!.owed,
          // Where all has come back, the database may answer a zero with a sign.
        ) + 0;
      // No leeway here: form and ledgers both come from the books, and must agree to the paisa.
      expect(['IntegratedTaxOrg', 'CentralTaxOrg', 'StateTaxOrg'].map((field) => sum(form, field))).toEqual(
        [IGST, CGST, SGST].map(ledger),
      );
    }
    await compareQuarter(shop);
  },
);
