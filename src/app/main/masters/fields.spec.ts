import { ElementRef, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { Ask } from '../../core/ask.ts';
import { AppService } from '../../core/session/app-service.ts';
import type { Data } from '../../kit/data.ts';
import { outline } from '../../shared/outlines/dialog.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';
import { lists } from '../../shared/report/layouts/lists.ts';
import { MastersRoutes } from './routes.ts';

// The client is built for browsers, so the modules of Node are asked for at run time.
const { globSync, readFileSync } = process.getBuiltinModule('node:fs');

/** Fields that nothing but their own form reads, and why they are there. */
const onlyKept: Record<string, string> = {
  'the form itself asks for them': `SelectedAccountAddressID SelectedAccountContactID SelectedAccountBankID
    SelectedCategories IsProductwise`,
  'they are stored by their ids': 'SalesAccountName PurchaseAccountName IGSTSalesAccountName IGSTPurchaseAccountName',
  'no password of another program is kept': 'DBPassword SMSPassword',
  'the matrix knows its lists by their numbers': Array.from({ length: 10 }, (_, n) => `Matrix${n + 1}Required`).join(
    ' ',
  ),
  'people note them for each other': `TransportDistance GenderID InsurancePolicy InfluenceAccountName InfluenceCommission
    StartDate OwnerUserID PriceListDate BSECode NSECode ClosingRate SubCategoryID NewsDate NewsType NewsExpiryDate NewsURL
    NewsDescription ShelfLife MinimumShelfLife SectionNo ProductKind RecurringProductName`,
  'nothing acts on them yet': `IsECommerce ApplyQuotationRates IsAddressRequired IsTradingRequired TrackMRP
    IsCRMPointRecalculate PointsNotApplicable DisplayInCustomerPortal DefaultQty FetchQty QtyEditable RateOnPrimaryUnit`,
};
const kept = new Set(Object.values(onlyKept).flatMap((fields) => fields.split(/\s+/)));

/** A business that uses all that can be switched on. */
const usingAll = (BusinessVertical: string): any =>
  new Proxy({ BusinessVertical } as Data, { get: (own, field) => own[field as string] ?? typeof field === 'string' });

/** The name of a field without the record in which it stands. */
const nameOf = (path: string) => path.split('.').at(-1)!;

/** What can be typed into the forms of the masters, in shops of several kinds. */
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
  for (const { loadComponent, data = {} } of MastersRoutes) {
    // Outlines of screens have no fields.
    if (!loadComponent || loadComponent === outline) continue;
    const page = (await loadComponent()) as Type<Data>;
    snapshot.data = data;
    for (const vertical of ['PHARMA & HEALTHCARE', 'RETAIL']) {
      app.Company = app.PMSetup = app.AMSetup = usingAll(vertical);
      const made = TestBed.runInInjectionContext(() => new page());
      for (const screen of Object.values(made).filter((part) => part instanceof RecordScreen)) {
        const { kind } = screen;
        for (const { groups = [], table } of [kind, ...(kind.panes ?? []), ...(kind.tabs ?? [])]) {
          const columns = typeof table?.columns === 'function' ? table.columns(screen) : (table?.columns ?? []);
          for (const { fields } of groups) for (const { path } of fields) typed.add(nameOf(path));
          for (const { editable, field } of columns) if (editable) typed.add(field);
        }
      }
    }
  }
  return typed;
}

test('what people type into masters is read, and lists show nothing that nobody can type', async () => {
  const typed = await typedFields();
  expect(typed.size).toBeGreaterThan(250);
  const isElsewhere = (file: string) => !/\.spec|testing|test-|records\/|steps\/|seed\/|main\/masters\//.test(file);
  const files = globSync(['src/app/**/*.{ts,html}', 'server/**/*.ts']).filter(isElsewhere);
  const words = new Set(files.flatMap((file) => readFileSync(file, 'utf8').match(/\w+/g) ?? []));
  const unread = [...typed].filter((field) => !words.has(field));
  expect(unread.filter((field) => !kept.has(field))).toEqual([]);
  // Whoever makes something read one of them takes it out of the list.
  expect([...kept].filter((field) => !unread.includes(field))).toEqual([]);

  const forms = new Set([...typed].map((field) => field.toLowerCase().replace(/id$/, '')));
  /** Columns that are called otherwise than what people type, or that the list counts by itself. */
  const renamed = ['SNo', 'SubGroup', 'TransportID', 'SalesCommission', 'ListInCrDrNotes'];
  const isTyped = (column: string) => {
    const name = column.toLowerCase().replace(/id$/, '');
    return renamed.includes(column) || forms.has(name) || forms.has(name.replace(/^(address|contact)/, ''));
  };
  const { columns } = lists.find(({ id }) => id === 'accounts')!;
  const shown = (columns as (string | { columns: string[] })[])
    .flatMap((column) => (typeof column === 'string' ? column : column.columns))
    .map((column) => column.replace(/\W.*$/, ''));
  expect(shown.filter((column) => !isTyped(column))).toEqual([]);
}, 60_000);
