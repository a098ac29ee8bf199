import { type LedgerPurpose, ledgerPurposes } from '../../../src/app/core/constants/default-ledgers.ts';
import { jewellers, SalesPrices, salesPricesNotSaid } from '../../../src/app/core/constants/vocabulary.ts';
import { kindOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { AMSetup, Company, PMSetup, Workplace } from '../../../src/app/core/records/session.ts';
import { VoucherSettingsDTO, VTLocDTO, VTPDTO } from '../../../src/app/core/records/voucher-type.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { kindOf as recordKindOf, type Store } from '../../basics/store.ts';
import type { AccountSetting, BookSetting, ProductSetting, VoucherSetting } from './setting-groups.ts';

/**
 * What a business sets for itself. No constant in the program answers such a question: each setting is a field of a stored
 * record, which a settings screen changes, and is read through one of the functions of this file.
 *
 *   setup(store).Company.RoundGrandTotalTo      the book; also `PMSetup` for products and `AMSetup` for accounts
 *   defaultLedgers(store).Cash                  the ledgers that vouchers post to by themselves
 *   voucherSettings(store, series).SalesPersonRequired      columns, fields and checks of a numbered series
 *   seriesAt(store, series, place).DefaultBillType          its numbers and habits at a location
 *   printFormats(store, series, place)          its papers there, at least one
 *
 * A series or a location that nobody has set up behaves as the presets below say. A new setting needs no more than a field
 * that something reads, and a row in the settings screen that shows it.
 */

/** What a business has decided, by name. The client reads no other names: the compiler tells here which one nobody can set. */
type Decided<Name extends string, Read extends Name = Name> = { readonly [name in Name | Read]?: any };

/** What the first start or the screen of the taxes has put beside the settings of the book. */
type Begun = 'CurrencyID' | 'CreditNoteMOPID' | 'EnableIGST' | 'EnableTax3' | 'GSTStartDate' | `Tax${1 | 2 | 3}Caption`;

interface Setup {
  Company: Decided<BookSetting | Begun, Exclude<keyof Company, keyof Workplace>>;
  PMSetup: Decided<ProductSetting, keyof PMSetup>;
  AMSetup: Decided<AccountSetting, keyof AMSetup>;
  Ledgers: Data;
}

/** The settings of the whole book. */
export const setup = (store: Store): Setup => ({
  Company: {},
  PMSetup: {},
  AMSetup: {},
  Ledgers: {},
  ...store.get('Setting', 1),
});

/** Jewellers sell by weight, and their batches have weights. */
export const isJeweller = (store: Store): boolean => jewellers.includes(setup(store).Company.BusinessVertical);

/** Whether goods are weighed, by all or by jewellers. */
export const weighsGoods = (store: Store): boolean =>
  isOn(setup(store).Company.GrossWeightRequired) || isJeweller(store);

/** The settings for products. Whoever has made a matrix wants products to have one, unless he says otherwise. */
export const productSetup = (store: Store): Data => ({
  EnableMatrix: store.has('Matrix'),
  ...setup(store).PMSetup,
});

export type DefaultLedgers = Readonly<Record<LedgerPurpose, number>>;

export function defaultLedgers(store: Store): DefaultLedgers {
  const { Ledgers } = setup(store);
  const accounts = Object.keys(ledgerPurposes).map((purpose) => [purpose, Number(Ledgers[`${purpose}AccountID`]) || 0]);
  return Object.fromEntries(accounts) as DefaultLedgers;
}

/**
 * Whether the business sells at prices that contain the tax. Until it has said so, it does: the law allows no more than the MRP. Books
 * that are older than this question never answer it, and there each series says it by itself.
 */
function sellsWithTax(store: Store): boolean {
  const told = setup(store).Company.SalesPrices;
  return told === SalesPrices.WithTax || told === salesPricesNotSaid;
}

const kindIn = (store: Store, series: number) => kindOf(store.get('VoucherType', series));

export function voucherSettings(store: Store, series: number): Decided<VoucherSetting, keyof VoucherSettingsDTO> {
  const kind = kindIn(store, series);
  return {
    ...VoucherSettingsDTO(),
    // What a repair costs is known when it is done.
    AllowZeroValueInVoucher: kind?.name === 'Job Card',
    ApplyProductWiseDiscount: !kind?.internal,
    EnableAdvanceAmountOption: !!kind?.advance,
    EnableMultipleCurrency: !!kind?.trade && !kind.internal && !kind.pos,
    // Freight and other charges on a sale bear the tax of its goods, as the law wants it.
    EnableTaxOnExpenses: kind?.trade === 'sells' && !kind.internal,
    TaxIncludedInProductRates:
      kind?.trade === 'sells' && kind.rows === 'items' && !kind.internal && sellsWithTax(store),
    ...store.get('VoucherSettings', series),
  };
}

/** Whether rates contain the tax in new vouchers of a series, as long as nobody says otherwise. */
export const includesTax = (store: Store, series: number): boolean =>
  isOn(setup(store).PMSetup.EnableTaxInclusiveOption) || isOn(voucherSettings(store, series).TaxIncludedInProductRates);

/** Whether the purchase rates of products contain the tax: they are those of the first series that buys. */
export function purchasesHoldTax(store: Store): boolean {
  const series = store.list('VoucherType').filter((own) => kindOf(own)?.name === 'Purchase');
  return includesTax(store, Math.min(...series.map(({ VoucherTypeID }) => VoucherTypeID)));
}

/** The id under which the settings of a series at a location are stored, whether somebody has stored any or not. */
export const seriesAtID = (series: number, place: number): number => series * 10_000 + place;

export const seriesAndPlace = (id: unknown): [series: number, place: number] => [
  Math.floor(Number(id) / 10_000),
  Number(id) % 10_000,
];

/** `VTPrefixSuffixList` says from which day on its numbers begin and end with what. */
export function seriesAt(store: Store, VoucherTypeID: number, LocationCompanyID: number): VTLocDTO {
  const VoucherTypeLocationID = seriesAtID(VoucherTypeID, LocationCompanyID);
  const { name, prefix: Prefix = '' } = kindIn(store, VoucherTypeID) ?? {};
  return {
    ...VTLocDTO(),
    VoucherTypeLocationID,
    VoucherTypeID,
    LocationCompanyID,
    StartingNo: 1,
    DefaultBillType: name === 'Counter Sale' ? 'CASH' : 'CREDIT',
    // The customer waits for his invoice.
    PrintConfirmation: name === 'Sale',
    // Numbers behind a prefix stand in line.
    Length: Prefix ? 4 : 0,
    VTPrefixSuffixList: Prefix ? [{ VTPrefixSuffixID: 1, ApplicableFrom: '', Prefix, Suffix: '' }] : [],
    ...store.get('VoucherTypeLocation', VoucherTypeLocationID),
  };
}

/**
 * Forgets what was set up for a series or a place that ends.
 */
export function endSeries(store: Store, field: 'VoucherTypeID' | 'LocationCompanyID', ended: number): void {
  for (const kind of ['VoucherSettings', 'VoucherTypeLocation', 'VoucherTypePrint'])
    for (const record of store.list(kind))
      if (record[field] === ended) store.remove(kind, record[recordKindOf(kind).id]);
}

/** The papers on which a voucher can be printed; the first is the usual one. */
export function printFormats(store: Store, VoucherTypeID: number, LocationCompanyID: number): Data[] {
  const own = store
    .list('VoucherTypePrint')
    .filter((format) => format.VoucherTypeID === VoucherTypeID && format.LocationCompanyID === LocationCompanyID)
    .filter((format) => !format.IsInactive)
    .sort((one, other) => Number(!!other.SetasDefault) - Number(!!one.SetasDefault));
  const { type, pos } = kindIn(store, VoucherTypeID) ?? {};
  // Buyer and transporter each get a copy of an invoice. From the counter people take their goods along.
  const usual = {
    ...VTPDTO(),
    PrintPreview: true,
    Original: true,
    Duplicate: type === 'Sale' && !pos,
  };
  return own.length
    ? own
    : [{ ...usual, VoucherTypePrintID: 0, VoucherTypeID, LocationCompanyID, PrintFormatName: 'A4' }];
}
