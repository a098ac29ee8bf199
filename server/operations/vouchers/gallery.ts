import { isOn } from '../../../src/app/kit/data.ts';
import type { Handler } from '../../basics/context.ts';
import { later, thisMoment, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { demandScreen, trading } from '../../masters/business/rights.ts';
import { productsFor } from '../../masters/goods/products.ts';
import { slotsOf } from '../../vouchers/checks/bookings.ts';

/** Screens offer this week and the three after it: on a Sunday these end in so many days. */
const farthest = 28;

/** What the touch counter offers: groups, their products, and the free hours of whoever does the work. */
export const galleryOperations: Record<string, Handler> = {
  LoadProductGroupGallery: (_, { store }) =>
    store
      .list('ProductGroup')
      .filter(({ IsInactive }) => !isOn(IsInactive))
      .map(({ ComboID, ComboName }) => ({ ComboID, ComboName })),

  LoadProductGallery: ({ GroupID }, context) => {
    const group = context.store.get('ProductGroup', GroupID)?.ComboName;
    return context.store
      .list('Product')
      .filter(({ GroupName }) => group && GroupName === group)
      .map(productsFor(context))
      .filter(({ IsInActive }) => !IsInActive)
      .map(({ ProductID, ProductName }) => ({ ProductID, ProductName }));
  },

  GetUserSchedule: ({ RptDTO: { FromDate, ToDate, UserIDs, VouIDs } }, context) => {
    demandScreen(context, ...trading);
    const now = thisMoment();
    const from = String(FromDate ?? now) > now ? String(FromDate) : now;
    const to = [String(ToDate ?? now), later(today(), farthest)].sort()[0];
    const UserScheduleList = slotsOf(context, Number(UserIDs), from, to, number(VouIDs));
    return { Message: '', UserScheduleList };
  },
};
