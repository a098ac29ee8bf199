import { isOn } from '../../../src/app/kit/data.ts';
import type { Handler } from '../../basics/context.ts';
import { localTime } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { productsFor } from '../../masters/goods/products.ts';
import { slotsOf } from '../../vouchers/checks/bookings.ts';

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
    const now = localTime(new Date());
    const from = String(FromDate ?? now) > now ? String(FromDate) : now;
    const UserScheduleList = slotsOf(context, Number(UserIDs), from, String(ToDate ?? now), number(VouIDs));
    return { Message: '', UserScheduleList };
  },
};
