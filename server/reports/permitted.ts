import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { RptDTO } from '../../src/app/core/records/report.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Shown } from '../../src/app/shared/report/conditions.ts';
import { definitionOf, type FieldName, type Secret } from '../../src/app/shared/report/fields.ts';
import { meetPlaces, noPlaces, registerOf } from '../../src/app/shared/report/kinds.ts';
import { secretsIn } from '../../src/app/shared/report/layout.ts';
import { layouts } from '../../src/app/shared/report/layouts/index.ts';
import type { Context } from '../basics/context.ts';
import { specialRights } from '../masters/business/roles.ts';
import { seesCosts } from '../masters/goods/products.ts';
import { companyVariables } from '../masters/parties/company.ts';
import { entryOf, tellsStock } from './all-reports.ts';
import type { Request } from './shared/request.ts';

/** Everything that decides which layout a report has and which columns it shows, for somebody who may see all of them. */
export function shownOf(
  { name, DTO: asked, context }: Request,
  title: string,
  RDTO: Data,
  rows: readonly Data[],
): Shown {
  const [screen, DTO] = [idOf(name), { ...asked, RegisterType: asked.RegisterType ?? '' } as RptDTO];
  const company = companyVariables(context.store, context.place);
  const register = registerOf(screen, DTO, RDTO, company, meetPlaces(noPlaces(), rows));
  const user = { CanViewCostRate: 1, CanViewProfits: 1, IsAccountHolder: context.caller.kind === 'Account' };
  return { screen, title, DTO, RDTO, register, company, user };
}

/** What the caller may not know on a report. Account holders know nothing of the business's own goods. */
function secretsFrom(context: Context, name: Screen): ReadonlySet<Secret> {
  const { caller, isAdmin } = context;
  if (isAdmin) return new Set();
  const user = caller.kind === 'User' ? specialRights(context) : undefined;
  const secrets = new Set<Secret>();
  if (!seesCosts(context)) secrets.add('cost');
  if (user && !seesCosts(context)) secrets.add('charged');
  if (!user?.CanViewProfits) secrets.add('profit');
  if (user ? user.CannotViewStockValues : tellsStock(name)) secrets.add('worth');
  // Vendors follow their goods on a report of its own. No list of orders says what lies there.
  if (!user && !tellsStock(name)) secrets.add('stock');
  return secrets;
}

/** What tells the worth of goods on a report about them: all amounts but what customers paid. */
const stockValue = /^(?!Sales).*(Amount|Value)$/;

/**
 * Takes out of the rows what the caller may not know. A column says in its definition what it tells, also where its field means
 * something harmless elsewhere: a rate is what customers pay, but on a list of goods that lie there it is what they have cost.
 */
export function permitted(request: Request, rows: Data[]): Data[] {
  const { name, context } = request;
  const secrets = secretsFrom(context, name);
  if (!secrets.size || !rows.length) return rows;
  const shown = shownOf(request, '', entryOf(name).more ?? {}, rows);
  const own = layouts.filter(({ when }) => when(shown));
  const columns = own.flatMap((layout) => secretsIn(layout, shown));
  const isSecret = (tells: readonly Secret[] = []) => tells.some((secret) => secrets.has(secret));
  const visible = new Set(columns.filter((column) => column.visible).map(({ field }) => field));
  // What no column shows is in the reply all the same.
  const counting = columns.filter((column) => column.visible || !visible.has(column.field));
  const inColumns = new Set(counting.filter(({ tells }) => isSecret(tells)).map(({ field }) => field));
  const hidesWorth = secrets.has('worth') && tellsStock(name);
  const hidden = [...new Set(rows.flatMap(Object.keys))].filter(
    (field) =>
      inColumns.has(field) ||
      isSecret(definitionOf(field as FieldName).tells) ||
      (hidesWorth && stockValue.test(field)),
  );
  for (const row of rows) for (const field of hidden) if (row[field] !== undefined) row[field] = undefined;
  return rows;
}
