/*
 * Checks the navigation that buildMenu makes from the real tree, and then MenuService on top of
 * it. A test starts from person, administrator or role, changes a few fields of that Viewer,
 * builds the menu and turns it into titles, addresses or counts that are easy to compare. The tree
 * is the live one, so a new, moved or removed entry in tree.ts changes the numbers expected here.
 * The last test alone needs TestBed, because it goes through the session, and there the order of
 * its calls matters.
 */
import { TestBed } from '@angular/core/testing';
import { idOf, type Screen } from '../../core/constants/screens.ts';
import { AppService } from '../../core/session/app-service.ts';
import { buildMenu, type NavigationItem } from './build.ts';
import type { Viewer } from './entry.ts';
import { MenuService } from './menu-service.ts';
import { menu } from './tree.ts';

/**
 * The base that the other viewers spread and override. No account makes it staff, and the empty
 * company means separate account masters, one location and one warehouse.
 */
const person: Viewer = { admin: false, screens: new Set(), company: {}, device: 'desktop', debug: false };
const administrator: Viewer = { ...person, admin: true };
/**
 * A viewer holds the ids of screens, while the tables below name them, so idOf translates each
 * name.
 */
const role = (...screens: Screen[]): Viewer => ({ ...person, screens: new Set(screens.map(idOf)) });

const titles = (items: readonly NavigationItem[] = []) => items.map(({ title }) => title);
/**
 * Home has no condition and comes first for everybody, so it is cut off and the expected lists
 * begin with what depends on the viewer.
 */
const see = (viewer: Viewer) => buildMenu(menu, viewer).navigation.slice(1);
/**
 * Goes down one title at a time: ('Inventory', 'Reports') takes the children of Inventory, then
 * those of Reports in it. A title that is not found gives undefined, which passes through the
 * remaining steps instead of throwing.
 */
const within = (viewer: Viewer, ...path: string[]): NavigationItem[] | undefined =>
  path.reduce<NavigationItem[] | undefined>(
    (items, name) => items?.find(({ title }) => title === name)?.children,
    see(viewer),
  );
/** Links and groups, told apart as "Ledger" and "Reports (4)". */
const outline = (items: readonly NavigationItem[] = []) =>
  items.map(({ title, children }) => (children ? `${title} (${children.length})` : title));
/**
 * An empty group still has a children array, which is truthy, so it adds nothing to the result and
 * is not taken for a link.
 */
const links = (items: readonly NavigationItem[]): NavigationItem[] =>
  items.flatMap((item) => (item.children ? links(item.children) : item));

describe('an administrator', () => {
  // The groups that an administrator sees on every device. Shares is left out because it also
  // needs debug.
  const staff = ['Masters', 'Marketing', 'Sales', 'Purchase', 'Accounts', 'Inventory', 'Project Task'];

  // The second value of a row is laid over administrator. In the last row toSpliced returns a copy
  // with Shares at index 4, between Purchase and Accounts, and leaves staff as it is for the other
  // rows.
  it.each<[string, Partial<Viewer>, string[]]>([
    ['on a desktop', {}, [...staff, 'Smart AI', 'Analysis', 'Service', 'Miscellaneous', 'Settings']],
    ['on a tablet', { device: 'tablet' }, [...staff, 'Smart AI', 'Analysis', 'Service', 'Settings']],
    ['on a phone', { device: 'phone' }, [...staff, 'Service', 'Settings']],
    ['while developing', { debug: true, device: 'phone' }, [...staff.toSpliced(4, 0, 'Shares'), 'Service', 'Settings']],
  ])('%s sees these groups', (_, where, expected) => {
    expect(titles(see({ ...administrator, ...where }))).toEqual(expected);
  });

  // The first number counts direct children, the second the links at any depth. Sales has 9 links
  // of its own and a group of 13 reports: 10 children, 22 links.
  it.each([
    [['Masters'], 24, 69],
    [['Marketing'], 3, 6],
    [['Sales'], 10, 22],
    [['Purchase'], 6, 13],
    [['Accounts'], 9, 46],
    [['Inventory'], 8, 24],
    [['Smart AI'], 9, 19],
    [['Analysis'], 22, 151],
    [['Miscellaneous'], 8, 8],
  ])('finds in %s its entries', (path, children, items) => {
    const group = within(administrator, ...path)!;
    const found = links(group).map(({ title }) => title);
    // The titles go into the failure message, so a wrong count shows at once which entries were
    // found.
    expect([group.length, found.length], `It holds: ${found.join(', ')}`).toEqual([children, items]);
  });

  // One common account master replaces three separate ones, so Masters falls from 24 to 22. Two
  // locations and several warehouses add three entries to Inventory, which rises from 8 to 11.
  it('finds more where the company and the program have more', () => {
    const company = { LocationCount: 2, EnableMultipleWarehouse: true, CommonAccountMaster: true };
    const viewer = { ...administrator, debug: true, company };
    expect(within(viewer, 'Masters')).toHaveLength(22);
    expect(within(viewer, 'Shares')).toHaveLength(6);
    expect(outline(within(viewer, 'Accounts'))).toEqual([
      'Vouchers (11)',
      'PDC Vouchers (3)',
      'Opening Balance',
      'Reports (4)',
      'Final Accounts (4)',
      'Outstandings (4)',
      'Transaction Register (13)',
      'Miscellaneous (4)',
      'Statutory & Taxation (2)',
    ]);
    expect(outline(within(viewer, 'Inventory'))).toEqual([
      'Opening Stock',
      'Production / Repacking',
      'Stock Journal',
      'Physical Stock Taking',
      'Stock Inward / GRN',
      'Stock Outward / GIN',
      'Location Inward',
      'Location Outward',
      'Stock Transfer',
      'Reports (15)',
      'Miscellaneous (3)',
    ]);
  });

  it('is led to the screens made for a phone', () => {
    const phone = { ...administrator, device: 'phone' as const };
    const address = (title: string) => links(see(phone)).find((item) => item.title === title)?.url;
    expect(['Sale', 'Batch Details', 'POS', 'Touch POS', 'Estimated Profit & Loss'].map(address)).toEqual([
      '/vouchers/MSaleInvoice',
      '/vouchers/batchDetails',
      '/vouchers/mpos',
      '/vouchers/touchpos',
      '/vouchers/MprofitLoss',
    ]);
    expect(titles(within(phone, 'Inventory', 'Reports'))).toEqual(['Stock Summary', 'Stock Register']);
  });
});

// AccountMaster alone shows nothing, because this company keeps separate account masters. A count
// of 0 stands for a group that is shown with no entry in it, as FreightMaster does to Account Sub
// Masters.
it.each<[Screen[], string[]]>([
  [[], []],
  [['Ledger'], ['Accounts: Reports (1)']],
  [['Ledger', 'DayBook'], ['Accounts: Reports (2)']],
  [['GSTForm3B'], ['Accounts: Transaction Register (0), Statutory & Taxation (1)']],
  [['PDCPayment'], ['Accounts: PDC Vouchers (1)']],
  [['BankReconciliation'], ['Accounts: Miscellaneous (1)']],
  [['FreightMaster'], ['Masters: Account Sub Masters (0)']],
  [['AdjustmentSetup'], ['Masters: Other Master (0), Promotions (0)']],
  [['Customer', 'SchemeReport'], ['Masters: Customers, Promotions (1)']],
  [['NewsMaster'], ['Masters: News Master']],
  [['AccountMaster'], []],
  [['SalesRegister'], ['Sales: Reports (1)']],
  [['PendingProforma'], ['Sales: Reports (1)']],
  [['PurchaseRegister'], ['Purchase: Reports (1)']],
  [['PendingSalesQuotations'], ['Marketing: Reports (1)']],
  [['StockInward'], ['Inventory: Stock Inward / GRN']],
  [['StockInward', 'OpeningStock'], ['Inventory: Opening Stock, Stock Inward / GRN']],
  [['PriceListRegister'], ['Inventory: Miscellaneous (1)']],
  [['SmartReceiptAnalysis'], ['Smart AI: Misc. Analysis (1)']],
  [['SmartSalesAnalysis', 'SmartLedgerAnalysis'], ['Smart AI: Sales (1), Ledger Analysis']],
  [['AreaWiseWithProductMfr'], ['Analysis: Area Wise (1)']],
  [['UserActionLog'], ['Miscellaneous: User Action Log']],
  [['SearchEngine'], ['Miscellaneous: Search Engine']],
])('a role with %j sees %j', (screens, expected) => {
  const groups = see(role(...screens));
  expect(groups.map(({ title, children }) => `${title}: ${outline(children).join(', ')}`)).toEqual(expected);
});

it('leads whoever holds one screen alone there, and to no other', () => {
  const company = { LocationCount: 2, EnableMultipleWarehouse: true };
  // The widest company settings bring the location and warehouse screens into the check as well.
  // Each screen is then given alone to a person without other rights, and counts as lost if the
  // menu offers no screen or a different one.
  const everything = buildMenu(menu, { ...administrator, company });
  const lost = everything.screens.filter(({ ScreenID = 0 }) => {
    const alone = buildMenu(menu, { ...person, company, screens: new Set([ScreenID]) });
    return !alone.screens.length || alone.screens.some((screen) => screen.ScreenID !== ScreenID);
  });
  expect(lost.map(({ ScreenName }) => ScreenName)).toEqual([]);
});

// The viewers stay administrators here, which shows that an account outweighs the admin flag.
// Account 0 is a customer and must not be taken for having no account.
it.each<[string, Partial<Viewer>, string[]]>([
  ['a customer', { account: 0 }, ['/vouchers/saleOrder', '/vouchers/Mpendingsalesorder', '/vouchers/Mledger']],
  ['a vendor', { account: 1 }, ['/vouchers/Mledger', '/vouchers/vendor_stock_sales']],
  ['a vendor on a tablet', { account: 1, device: 'tablet' }, ['/vouchers/Mledger']],
  ['another account', { account: 2 }, ['/vouchers/Mledger']],
])('%s finds the own documents, whatever the role', (_, viewer, expected) => {
  expect(see({ ...administrator, ...viewer }).map(({ url }) => url)).toEqual(expected);
});

// Navigation is read before and after the change of person, so a menu kept from the first one
// would fail. Ending the session in between clears the account before the staff member signs in.
it('follows the session from one person to the next, and lists the screens of seven groups once', () => {
  const session = TestBed.inject(AppService);
  const service = TestBed.inject(MenuService);
  session.setAccountVariables(true, 5, 'Malligai Mills', 1);
  expect(titles(service.navigation())).toContain('Ledger');
  expect(service.ScreenList()).toEqual([]);

  session.EndSession();
  session.setUserVariables({ UserID: 1, IsAdmin: true });
  session.SetCompanyVariables({ CompanyID: 1 });
  expect(titles(service.navigation()).slice(0, 3)).toEqual(['Home', 'Masters', 'Marketing']);
  // Staff have a Ledger too, but inside Accounts, and titles looks at the top level alone.
  expect(titles(service.navigation())).not.toContain('Ledger');
  // The groups keep the order in which their categories first appear, so the expected list checks
  // the order too. Sales has 21 screens against 22 links, since Appointment is a link without a
  // screen of its own.
  const counts = Map.groupBy(service.ScreenList(), ({ Category }) => Category);
  const listed = [...counts].map(
    ([category, screens]) => `${category}: ${screens.map(({ ScreenName }) => ScreenName)}`,
  );
  expect(
    [...counts].map(([category, screens]) => [category, screens.length]),
    listed.join('\n'),
  ).toEqual([
    ['Masters', 69],
    ['Marketing', 6],
    ['Sales', 21],
    ['Purchase', 13],
    ['Inventory', 24],
    ['Project Task', 2],
  ]);
  // The menu calls this entry "Delivery Challan Return", so the list of screens has to carry the
  // screen's own name and not the title from the tree.
  expect(service.ScreenList().find(({ ScreenID }) => ScreenID === idOf('SalesChallanReturn'))).toMatchObject({
    ScreenName: 'Delivery Return Challan',
    CanView: false,
  });
});
