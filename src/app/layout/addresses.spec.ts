import type { Route, Routes } from '@angular/router';
import { ScreenIDs } from '../core/constants/screen-ids.ts';
import { voucherKinds } from '../core/constants/voucher-kinds.ts';
import { addressOf } from '../core/constants/addresses.ts';
import { buildMenu, type NavigationItem } from './menu/build.ts';
import { menu } from './menu/tree.ts';
import { routes } from './routes.ts';

// The tests are bundled for browsers, which have no such module to import.
const { globSync, readFileSync } = process.getBuiltinModule('node:fs');

/** The routes below an area, loaded once. */
const loaded = new Map<Route, Routes>();

async function childrenOf(route: Route): Promise<Routes> {
  if (!loaded.has(route)) loaded.set(route, (await route.loadChildren!()) as Routes);
  return loaded.get(route)!;
}

/** The route that shows an address; undefined when the address would lead to sign-in. */
async function find(address: string, among: Routes = routes): Promise<Route | undefined> {
  for (const route of among) {
    if (route.path === address) return route;
    const guarded = route.path === '' && route.children && (await find(address, route.children));
    if (guarded) return guarded;
    const area = `${route.path}/`;
    if (route.loadChildren && address.startsWith(area))
      return find(address.slice(area.length), await childrenOf(route));
  }
  return undefined;
}

/** Every address that stands anywhere in the code, whoever opens it. */
function written(): string[] {
  const sources = globSync('src/app/**/*.{ts,html}').filter((file) => !file.endsWith('.spec.ts'));
  const found = sources.flatMap((file) => [
    ...readFileSync(file, 'utf8').matchAll(/['"`]\/((?:auth|dashboards|masters|settings|vouchers)\/[\w/-]+)['"`]/g),
  ]);
  return found.map(([, address]) => address);
}

/** Every address of the menu, on all devices. */
function offered(): string[] {
  const links = (items: readonly NavigationItem[]): string[] =>
    items.flatMap(({ url, children }) => (children ? links(children) : url!));
  const company = { LocationCount: 2, EnableMultipleWarehouse: true };
  return (['desktop', 'phone'] as const).flatMap((device) =>
    links(buildMenu(menu, { admin: true, screens: new Set(), debug: true, device, company }).navigation),
  );
}

// An address without a route leads to sign-in, which would end the session.
it('knows every address that the program opens', async () => {
  const openers = Object.values(voucherKinds).flatMap(({ screens }) =>
    screens.flatMap((screen) => [addressOf(screen), addressOf(screen, true)]),
  );
  const addresses = [...written(), ...[...offered(), ...openers].map((address) => address.slice(1))];
  const dead = new Set<string>();
  for (const address of new Set(addresses)) if (!(await find(address))) dead.add(address);
  expect([...dead]).toEqual([]);
  expect(addresses.length).toBeGreaterThan(500);
});

it('gives every screen its own number, address, and what it needs to know', async () => {
  const numbers = Object.values<number>(ScreenIDs);
  expect(numbers.filter((number, index) => numbers.indexOf(number) !== index)).toEqual([]);
  const dataOf = async (address: string) => (await find(address))?.data;
  expect(await dataOf('vouchers/saleInvoice')).toEqual({
    VoucherType: 'Sale',
    ScreenID: ScreenIDs.ID_ButtonSales,
    ScreenTitle: 'Sale Invoice',
  });
  expect(await dataOf('vouchers/Mledger')).toEqual({ ScreenID: ScreenIDs.ID_ButtonLedger, ScreenTitle: 'Ledger' });
  expect(await dataOf('vouchers/touchpos')).toMatchObject({ IsTouchPOS: true, ScreenID: ScreenIDs.ID_ButtonTouchPOS });
  expect(await dataOf('masters/street')).toEqual({
    title: 'Street',
    ScreenID: ScreenIDs.ID_ButtonStreet,
    ComboType: 'Street',
  });
  expect(await find('masters/Street')).toBeUndefined();

  for (const area of routes.filter((route) => route.loadChildren)) {
    const paths = (await childrenOf(area)).map((route) => route.path);
    expect(paths.filter((path, index) => paths.indexOf(path) !== index)).toEqual([]);
  }
});
