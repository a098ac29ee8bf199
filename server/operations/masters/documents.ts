import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { demand, demandStaff, trading } from '../../masters/business/rights.ts';
import { batchAt, batchRate } from '../../masters/goods/batch-prices.ts';
import { batchesOf, photographOwner } from '../../masters/goods/batches.ts';
import { productsFor } from '../../masters/goods/products.ts';
import { sizeOfPiece } from '../../masters/goods/weighed-pieces.ts';
import { earlierTry, rememberTry } from '../../people/tries.ts';
import { findCode } from '../../vouchers/batches/scanned-codes.ts';
import { priceInPiece } from '../../vouchers/prices/price-of-a-piece.ts';

/** What a code in somebody's hand belongs to, and the photographs that are kept of batches. */
export const documentOperations: Record<string, Handler> = {
  GetBatchDetailsByBatchName: ({ SearchString }, context) => {
    demandStaff(context);
    const found = findCode(context, SearchString);
    if ('problem' in found) throw new Refusal(found.problem);
    const batch = found.batch?.BatchID === withoutBatch.BatchID ? undefined : batchAt(context.place, found.batch);
    const { ProductID, ProductName, ...product } = productsFor(context)(found.product);
    if (!batch && batchesOf(context.store, ProductID).some(({ IsInactive }) => !isOn(IsInactive)))
      throw new Refusal(`"${ProductName}" is kept in batches. Scan the label of one.`);
    const { BatchID = 0, BatchName = '' } = batch ?? {};
    // Whoever asks what a chain costs wants to know it of all of it.
    const size = sizeOfPiece(context.store, batch) || 1;
    const { Rate } = priceInPiece(context.store, batch, batchRate(context.store, batch) || number(product.SalesRate));
    const [SalesRate, MRP] = [Rate, number(batch?.MRP) || number(product.MRP)].map((price) => roundTo(price * size, 2));
    return {
      Message: '',
      PDTO: { ProductID, ProductName },
      Batch: { BatchID, BatchName, SalesRate, MRP },
      IsProductUnitExist: Number(hasPicture(context, BatchID)),
    };
  },

  /** A photograph whose reply was lost is sent again with the same key, and exists once. */
  SaveDocument: ({ DocDTO }, context) => {
    // Whoever only reads stores nothing.
    demand(context, 'CanAdd', 'ProductMaster', ...trading);
    const { store, database } = context;
    const { DocumentType, IDFieldValue, Remarks, SaveKey }: Data = DocDTO ?? {};
    if (DocumentType !== 'Batch' || !store.get('Batch', IDFieldValue)) throw new Refusal('This batch does not exist.');
    const sent = { Owner: photographOwner(IDFieldValue), Picture: pictureOf(Remarks) };
    const earlier = SaveKey && earlierTry(database, SaveKey, sent);
    if (earlier?.isSame) return '';
    const { DocumentID } = store.put('Document', sent);
    if (SaveKey) rememberTry(database, SaveKey, sent, DocumentID);
    return '';
  },
};

/** Pictures are large, so the question does not read them. */
const hasPicture = ({ database }: Context, batchID: number): boolean =>
  !!database.prepare(`SELECT 1 FROM records WHERE kind = 'Document' AND name = ?`).get(photographOwner(batchID));

/** How the files of pictures begin. Drawings that can hold scripts are not among them. */
const beginnings = {
  'image/jpeg': /^\xff\xd8\xff/,
  'image/png': /^\x89PNG/,
  'image/gif': /^GIF8/,
  'image/webp': /^RIFF[^]{4}WEBP/,
};

/** A picture as a data URL. Cameras send its bare base64 text. What it is, its bytes tell, not the sender. */
function pictureOf(sent: unknown): string {
  const bytes = Buffer.from(String(sent ?? '').replace(/^data:[^,]*,/, ''), 'base64');
  const head = bytes.toString('latin1', 0, 12);
  const type = Object.entries(beginnings).find(([, begins]) => begins.test(head))?.[0];
  if (!type) throw new Refusal('Only images are supported.');
  return `data:${type};base64,${bytes.toString('base64')}`;
}
