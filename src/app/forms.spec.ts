import { ElementRef, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { Ask } from './core/ask.ts';
import { masterFields, type Shape } from './core/master-fields.ts';
import { AppService } from './core/session/app-service.ts';
import type { Data } from './kit/data.ts';
import { outline } from './shared/outlines/dialog.ts';
import { RecordScreen } from './shared/record-screen/record-screen.ts';
import { lists } from './shared/report/layouts/lists.ts';
import { MastersRoutes } from './main/masters/routes.ts';
import { type SettingScreen, screens } from './main/settings/screens.ts';

// The client is built for browsers, so the modules of Node are asked for at run time.
const { globSync, readFileSync } = process.getBuiltinModule('node:fs');

/** Fields that nothing but their own form reads, and why they are there. */
const onlyKept: Record<string, string> = {
  'the form itself asks for them': `SelectedAccountAddressID SelectedAccountContactID SelectedAccountBankID
    SelectedCategories IsProductwise`,
  'they are stored by their ids': `SalesAccountName PurchaseAccountName IGSTSalesAccountName IGSTPurchaseAccountName
    CashAccountName RoundOffAccountName DiscountAccountName CommissionAccountName BankChargesAccountName InterestAccountName
    DepreciationAccountName TDSAccountName SGSTAccountName CGSTAccountName CessAccountName IGSTAccountName
    ServiceChargesAccountName`,
  'no password of another program is kept': 'DBPassword SMSPassword',
  'lists know these by their numbers': `${Array.from({ length: 10 }, (_, n) => `Matrix${n + 1}Required`).join(' ')}
    EnableGST0 EnableGST3 EnableGST12 EnableGST18 EnableGST28`,
  'people note them for each other': `TransportDistance GenderID InsurancePolicy InfluenceAccountName InfluenceCommission
    StartDate OwnerUserID BSECode NSECode ClosingRate SubCategoryID NewsDate NewsType NewsExpiryDate NewsURL
    NewsDescription ShelfLife MinimumShelfLife SectionNo ProductKind RecurringProductName IsFranchise`,
  'letters and messages stay in the outbox, and no template writes them': `SMTPServer PortNo AuthenticationRequired SSLRequired
    SMSLength DefaultHeader DefaultFooter AskConfirmation AttachPDF SendToAdmin SendToAccount SendToEmployee SendToUser
    SendToSupervisor`,
  'browsers print labels like any other paper': 'PrintBarcodeUsingBarcodePrinter BarcodePrintingMethod LPTPortName',
  'nothing acts on them yet': `IsECommerce ApplyQuotationRates IsAddressRequired IsTradingRequired TrackMRP
    IsCRMPointRecalculate PointsNotApplicable DisplayInCustomerPortal DefaultQty FetchQty QtyEditable RateOnPrimaryUnit
    CanSync DefaultDivisionID SeedLength Seed`,
};
const kept = new Set(Object.values(onlyKept).flatMap((fields) => fields.split(/\s+/)));

/** A business that uses all that can be switched on, or nothing of it. */
const using = (isAll: boolean, BusinessVertical: string): any =>
  new Proxy({ BusinessVertical } as Data, {
    get: (own, field) => own[field as string] ?? (isAll && typeof field === 'string' && !field.startsWith('Disable')),
  });
const businesses = [using(true, 'PHARMA & HEALTHCARE'), using(true, 'RETAIL'), using(false, 'RETAIL')];

/** The name of a field without the record in which it stands. */
const nameOf = (path: string) => path.split('.').at(-1)!;

/** What can be typed into the forms of masters, which the server takes only from a list. */
const ofMasters = new Set<string>();

/** What can be typed into the forms of masters and settings, in businesses of several kinds. */
async function typedFields(): Promise<Set<string>> {
  const snapshot: Data = { data: {} };
  TestBed.configureTestingModule({
    providers: [
      { provide: ElementRef, useValue: new ElementRef(document.body) },
      { provide: ActivatedRoute, useValue: { snapshot } },
      // Nobody answers: the forms are only looked at.
      { provide: Ask, useValue: () => new Promise(() => undefined) },
    ],
  });
  const app = TestBed.inject(AppService);
  const typed = new Set<string>();
  const settings = Object.values<SettingScreen>(screens).map(({ load, data }) => ({ loadComponent: load, data }));
  for (const route of [...MastersRoutes, ...settings]) {
    const { loadComponent, data = {} } = route;
    const isMaster = (MastersRoutes as unknown[]).includes(route);
    // Outlines of screens have no fields.
    if (!loadComponent || loadComponent === outline) continue;
    const page = (await loadComponent()) as Type<Data>;
    snapshot.data = data;
    for (const business of businesses) {
      app.Company = app.PMSetup = app.AMSetup = business;
      const made = TestBed.runInInjectionContext(() => new page());
      for (const screen of Object.values(made).filter((part) => part instanceof RecordScreen)) {
        const { kind } = screen;
        for (const { groups = [], table } of [kind, ...(kind.panes ?? []), ...(kind.tabs ?? [])]) {
          const columns = typeof table?.columns === 'function' ? table.columns(screen) : (table?.columns ?? []);
          const own = [
            ...groups.flatMap(({ fields }) => fields.map(({ path }) => nameOf(path))),
            ...columns.flatMap(({ editable, field }) => (editable ? field : [])),
          ];
          for (const field of own) {
            typed.add(field);
            if (isMaster) ofMasters.add(field);
          }
        }
      }
    }
  }
  return typed;
}

let typed: Set<string>;
beforeAll(async () => {
  typed = await typedFields();
  expect(typed.size).toBeGreaterThan(350);
});

test('what people type is read', () => {
  const isElsewhere = (file: string) =>
    !/\.spec|testing|test-|master-fields|setting-fields|records\/|steps\/|seed\/|main\/(masters|settings)\//.test(file);
  const files = globSync(['src/app/**/*.{ts,html}', 'server/**/*.ts']).filter(isElsewhere);
  const words = new Set(files.flatMap((file) => readFileSync(file, 'utf8').match(/\w+/g) ?? []));
  const unread = [...typed].filter((field) => !words.has(field));
  expect(unread.filter((field) => !kept.has(field))).toEqual([]);
  // Whoever makes something read one of them takes it out of the list.
  expect([...kept].filter((field) => !unread.includes(field))).toEqual([]);
});

/** Fields of masters that the form keeps for itself, or that are stored in another way. */
const ownOfForms =
  `SelectedSubGroups SelectedAccountAddressID SelectedAccountContactID SelectedAccountBankID SelectedCategories
  Apply ReportType CustomerCode ParentContract CloudParentContract CloudLastBackupCompletionDateTime DBPassword SMSPassword`.split(
    /\s+/,
  );

test('the server takes what people type into the forms of masters', () => {
  const namesIn = (shape: Shape): string[] =>
    Object.entries(shape).flatMap(([field, sort]) => (typeof sort === 'string' ? field : namesIn(sort)));
  const taken = new Set(Object.values(masterFields).flatMap((shapes) => Object.values(shapes).flatMap(namesIn)));
  expect([...ofMasters].filter((field) => !taken.has(field) && !ownOfForms.includes(field))).toEqual([]);
});

/** Columns that have another name than the field into which people type what they show. */
const typedAs: Record<string, string> = {
  SubGroup: 'SelectedSubGroups',
  TransportID: 'TransportName',
  SalesCommission: 'EmployeeCommission',
  ListInCrDrNotes: 'ListInDrCrNotes',
  Alias: 'AliasName',
  SalesPerson: 'SalesPersonUserID',
  ProductCode: 'AliasName',
  UnitName: 'UnitID',
  AddToDashboard: 'IsFavorite',
  TaxRate: 'TaxClassID',
  GSTRate: 'GSTClassID',
  StopTransaction: 'StopTransactions',
  PreferedVendor: 'PreferredVendor',
  LandingCost: 'CostRate',
  Dis_1: 'DiscountRate',
  Dis_2: 'SchemeRate',
  MaxDiscount: 'MaxDiscountRate',
};
/** Columns that nobody types, because the list counts them; and the wholesale rate, for which the price update asks. */
const counted = new Set(
  'SNo Company Stock Amount SalesValue LastSalesDate Days CrDays_Limit Bills_AcBalance NetRate WsRate'.split(' '),
);

test.each(lists.map(({ id, columns }) => [id, columns] as const))(
  'the list of %s shows nothing that nobody can type',
  (_, columns) => {
    const forms = new Set([...typed].map((field) => field.toLowerCase().replace(/id$/, '')));
    const isTyped = (column: string) => {
      const name = (typedAs[column] ?? column).toLowerCase().replace(/id$/, '');
      return forms.has(name) || forms.has(name.replace(/^(address|contact)/, ''));
    };
    const shown = (columns as (string | { columns: string[] })[])
      .flatMap((column) => (typeof column === 'string' ? column : column.columns))
      .map((column) => column.replace(/\W.*$/, ''));
    expect(shown.filter((column) => !counted.has(column) && !isTyped(column))).toEqual([]);
  },
);
