import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

const prices = ['SalesRate', 'MRP'];
const paise = (price: number) => Math.round(price * 100);
const isWhole = (price: number) => Math.abs(price * 100 - paise(price)) < 1e-3;

/**
 * A batch keeps its prices by the piece. Where a strip of 12 had the price of its tablets but for the rounding, a strip at 119.50 was
 * kept as 12 tablets at 9.95833. It is kept as what the strip holds for its own price now: tablets at 9.96. Only prices that nobody can
 * have typed for a piece came from a pack.
 */
export function packPrices(records: Records): void {
  const products = new Map(records.list('Product').map((product) => [product.ProductID, product]));
  records.change('Batch', (batch: Data) => {
    const product = products.get(batch.ProductID);
    for (const field of prices) {
      const [kept, piece] = [Number(batch[field]), Number(product?.[field])];
      if (!kept || !piece || isWhole(kept)) continue;
      const pack = ((product!.Units ?? []) as Data[]).slice(1).find(({ [field]: own, Conversion }) => {
        const isSame = own && paise(own / Conversion) === paise(piece);
        return isSame && isWhole(kept * Conversion);
      });
      if (pack) batch[field] = Math.round(((kept * pack.Conversion * piece) / pack[field]) * 1e8) / 1e8;
    }
  });
}
