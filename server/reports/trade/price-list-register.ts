import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayText } from '../../basics/time.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { priceIn } from '../../vouchers/prices/rates.ts';
import type { Entries } from '../shared/entry.ts';
import { only, type Report } from '../shared/request.ts';

/** What each product costs by each price list in use, without and with its tax. */
const register: Report = ({ context, products }) => {
  const { store } = context;
  const goods = store.list('Product').filter((product) => products.has(product.ProductID) && !isOn(product.IsInActive));
  const isHere = ({ LocationID }: Data) => LocationID === context.place.LocationID;
  const day = (text: unknown) => (text ? dayText(String(text)) : undefined);
  return store
    .list('PriceList')
    .filter((list) => !isOn(list.IsInactive) && (list.PricelistVoucherType !== 'Purchase' || seesCosts(context)))
    .flatMap((list) =>
      goods.flatMap((product): Data[] => {
        const price = priceIn(context, list, product);
        return price
          ? [
              {
                ...products.get(product.ProductID),
                PriceListName: list.PricelistName,
                ApplicableFrom: day(list.ApplicableFrom),
                ApplicableUpTo: day(list.ApplicableUpTo),
                WsRate: (product.Rates as Data[] | undefined)?.find(isHere)?.WholesaleRate,
                ...price,
              },
            ]
          : [];
      }),
    );
};

export const priceReports = {
  PriceListRegister: { rows: register, options: [] },
  SmartPriceListAnalysis: {
    rows: (request) => register(request).map(only('PriceListName Group ProductName SalesRate Rate NetRate')),
    options: [],
  },
} satisfies Entries;
