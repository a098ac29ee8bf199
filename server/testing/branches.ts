import type { startClerk, Typed } from './clerk.ts';

const [shop, branch] = [1, 2];

/** The branch gets a GST number of its own, in another state. From then on the shop and it bill each other. */
export function openBranch(
  clerk: Pick<Awaited<ReturnType<typeof startClerk>>, 'database' | 'goTo' | 'one' | 'save' | 'store'>,
) {
  const { database, goTo, one, save, store } = clerk;
  const number = '32AAKFM4821P1ZZ';
  store.put('LocationCompany', { ...store.get('LocationCompany', branch), State: 'Kerala', GSTNo: number });
  /** Like another one, but for its name and number. */
  const account = (like: number, AccountName: string, GSTNo: string): number => {
    const { Detail, ...known } = store.get('Account', like)!;
    return store.put('Account', { ...known, AccountID: 0, AccountName, Detail: { ...Detail, GSTNo } }).AccountID;
  };
  const asCustomer = account(101, 'Our branch', number);
  const asSupplier = account(201, 'Our shop', store.get('LocationCompany', shop)!.GSTNo);
  const at = async <T>(place: number, work: () => Promise<T>): Promise<T> => {
    goTo(place);
    try {
      return await work();
    } finally {
      goTo(shop);
    }
  };
  const numberOf = (VouID: number) =>
    String(database.prepare('SELECT FullNo FROM vouchers WHERE VouID = ?').get(VouID)!.FullNo);
  /** A place under the number of the shop. What is sent there needs no invoice. */
  const market = () => {
    const { LocationID } = store.put('Location', {
      ...store.get('Location', shop),
      LocationID: 0,
      LocationName: 'Market',
    });
    const pair = { ...store.get('LocationCompany', shop), LocationCompanyID: 0, LocationID };
    return store.put('LocationCompany', { ...pair, LocationCompanyName: 'Market' }).LocationCompanyID as number;
  };
  return {
    market,
    asCustomer,
    asSupplier,
    /** Does something at the branch. */
    there: <T>(work: () => Promise<T>) => at(branch, work),
    /** The shop bills the branch. */
    bill: (typed: Typed) => save('GST Invoice', asCustomer, typed),
    /** The branch enters what came with an invoice of the shop. */
    enter: (invoice: number, typed: Typed) =>
      at(branch, () =>
        save('Purchase', asSupplier, { ...typed, header: { DocNo: numberOf(invoice), ...typed.header } }),
      ),
    /** The branch sends goods back, and the shop takes them back. */
    sendBack: (typed: Typed) => at(branch, () => save('Purchase Return', asSupplier, typed)),
    takeBack: (typed: Typed) => save('Sales Return', asCustomer, typed),
    rowOf: (VouID: number) => one(`SELECT BillingID FROM items WHERE VouID = ${VouID}`),
  };
}
