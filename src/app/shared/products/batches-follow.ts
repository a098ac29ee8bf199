import type { RecordScreen } from '../record-screen/record-screen.ts';

/** What the server says of the batches that go on at their old price. */
interface LeftBehind {
  ProductID: number;
  LocationIDs?: string;
  Question?: string;
}

/** Whoever has changed the sales rate of goods in batches is told that these keep theirs, and can have them follow. */
export async function offerToBatches(
  { ProductID, LocationIDs, Question }: LeftBehind,
  { messages, masters, ask }: Pick<RecordScreen, 'messages' | 'masters' | 'ask'>,
): Promise<void> {
  if (!Question || !(await messages.confirm('Product Price Update', Question, ['Yes', 'No']))) return;
  await ask(masters.SaveRatesOfBatches(ProductID, LocationIDs), { stores: true });
}
