import { salesPricesNotSaid } from '../../src/app/core/constants/vocabulary.ts';
import { transaction } from '../basics/database.ts';
import type { Book } from '../basics/store.ts';
import { today, yearOf } from '../basics/time.ts';
import { askAs } from './owner.ts';
import { seedCompany } from './sample-company.ts';
import { seedContracts } from './sample-contracts.ts';
import { seedMasters } from './sample-masters.ts';
import { seedVouchers } from './sample-vouchers.ts';

/** Fills a new book with a business that can be worked in at once. */
export function seed(book: Book): void {
  const { database, store } = book;
  transaction(database, () => {
    seedEmptyBook(book);
    const [owner, clerk] = [askAs(book, 1), askAs(book, 2)];
    seedCompany(book, owner);
    seedMasters(book, owner);
    seedContracts(store, owner, clerk);
    seedVouchers(database, store, clerk);
  });
}

/** Begins the books of a business: what the steps bring, with one company at one place and one person who may do all. */
export function seedEmptyBook({ database, store }: Book): void {
  transaction(database, () => {
    const CompanyName = 'My Company';
    const { CompanyID } = store.put('Company', { CompanyName, FirstYear: yearOf(today()) });
    const { LocationID } = store.put('Location', { LocationName: 'Main', Country: 'India' });
    store.put('LocationCompany', { LocationCompanyName: 'Main', CompanyID, LocationID });
    store.put('User', {
      UserID: 1,
      UserName: 'Administrator',
      Login: 'administrator',
      RoleID: store.find('Role', 'Administrator')!.RoleID,
      IsAdmin: true,
      DefaultCompanyID: CompanyID,
      DefaultLocationID: LocationID,
    });
    const settings = store.get('Setting', 1)!;
    store.put('Setting', { ...settings, Company: { ...settings.Company, SalesPrices: salesPricesNotSaid } });
  });
}
