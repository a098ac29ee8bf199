import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { BVDTO } from '../../../src/app/core/records/voucher-dialogs.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { book, ask, stop, type } = await startClerk();
afterAll(stop);
const { store } = book;

test('goods of a matrix come in by size and colour, and are found by them', async () => {
  for (const [list, ...values] of [
    ['Size', 'Large', 'Small'],
    ['Colour', 'Red', 'Blue'],
  ]) {
    expect(await ask('SaveMatrixList', { CTypeDTO: { ComboType: list } })).toBe('');
    const { ComboTypeID } = store.find('MatrixList', list)!;
    for (const ComboName of values) await ask('SaveMatrixDetails', { ComboDTO: { ComboTypeID, ComboName } });
  }
  const MMDTO = { MatrixName: 'Shirts', Matrix1Required: true, Matrix2Required: true };
  expect(await ask('SaveMatrixMaster', { MMDTO })).toBe('');
  const { MatrixID } = store.find('Matrix', 'Shirts')!;
  const product = store.put('Product', { ...store.get('Product', 1), MatrixID });

  const begin = async (series: string, AccountID: number): Promise<Data> => {
    const VT = store.find('VoucherType', series)!;
    const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0 };
    const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } });
    return { ...state, AMDto: { AccountID }, TDTO: { ...state.TDTO, AccountID } };
  };
  const state = await begin('Purchase', 201);
  const chosen = [{ SNo: 1, ProductID: product.ProductID }];
  const { BDDTO: row } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify(chosen), VVDTO: state });
  expect(row.EnableBatchPopup).toBe(true);
  const opened = await ask('LoadInitialBatchValues', {
    VVDTO: state,
    BVDTO: BVDTO(),
    BatchInwardJSON: '[]',
    BDJSON: JSON.stringify([row]),
  });
  const dialog = opened.BVDTO;
  expect(dialog).toMatchObject({ ML1Caption: 'Size', ML2Caption: 'Colour', ML2Visible: true, BatchNameVisible: false });

  const valueOf = (slot: number, name: string) => store.find(`Matrix${slot}`, name)!.ComboID;
  const typed = async (batch: Data, field: string): Promise<Data> => {
    const BatchInwardJSON = JSON.stringify([batch]);
    const asked = { VVDTO: state, BVDTO: { ...dialog, CurrentCol: dialog[`Col${field}`] }, BatchInwardJSON };
    return (await ask('BatchCellValueChanged', asked)).BatchDTO;
  };
  const { ProductID, BillingID } = row;
  const large = await typed(
    { SNo: 1, ProductID, BillingID, Qty: 5, PurchaseRate: 10, Matrix1: valueOf(1, 'Large') },
    'ML1',
  );
  const proceed = (batch: Data) =>
    ask('BatchValidateAndProceed', {
      VVDTO: state,
      BVDTO: dialog,
      BDJSON: JSON.stringify([batch]),
      BatchInwardJSON: '[]',
    });
  expect((await proceed(large)).Message).toBe('Choose the Colour in every row.');
  const red = await typed({ ...large, Matrix2: valueOf(2, 'Red') }, 'ML2');
  const blue = await typed({ ...red, SNo: 2, Matrix2: valueOf(2, 'Blue') }, 'ML2');
  expect([red.BatchName, blue.BatchName]).toEqual(['Large / Red', 'Large / Blue']);
  expect((await proceed(red)).Message).toBe('');

  const filled = { ...chosen[0], ...row, Qty: 10, Rate: 10 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([filled]), VVDTO: state });
  const item = { ...filled, ...BDDTO };
  state.TDTO.Amount = item.NetAmount;
  const bought = await ask('SaveVoucher', { VVDTO: state, BDList: [item], BatchInwardJSON: [red, blue] });
  expect(bought.Message).toBe('');

  // A value that got another name since is still the same value, and its goods lie in the same batch.
  const colour = store.find('Matrix2', 'Red')!;
  expect(
    await ask('SaveMatrixDetails', {
      ComboDTO: { ...colour, ComboTypeID: store.find('MatrixList', 'Colour')!.ComboTypeID, ComboName: 'Crimson' },
    }),
  ).toBe('');
  const again = await typed(
    { SNo: 1, ProductID, BillingID, Qty: 5, Matrix1: valueOf(1, 'Large'), Matrix2: colour.ComboID },
    'ML2',
  );
  expect(again).toMatchObject({ BatchID: store.find('Batch', 'Large / Red')!.BatchID });

  // So are goods whose label was scanned: it names the batch, and that knows its size and colour.
  const { Matrix1, Matrix2 } = red;
  expect(await typed({ SNo: 1, ProductID, BillingID, BatchName: red.BatchName }, 'BatchName')).toMatchObject({
    ...{ Matrix1, Matrix2, BatchName: red.BatchName },
  });

  // Whoever opens goods that came back by their bill finds there what they are.
  const back = { VVDTO: state, BVDTO: BVDTO(), BDJSON: [row], BatchInwardJSON: [{ ...again, Matrix1: undefined }] };
  expect((await ask('LoadInitialBatchValues', back)).BatchCombo).toMatchObject([{ SNo: 1, Matrix1, Matrix2 }]);

  const list = async (more: Data) => {
    const RptDTO = { FromDate: dayText(today()), ToDate: dayText(today()), ...more };
    const { ReportData } = await ask('report', { ScreenID: idOf('BatchList'), RptDTO });
    return ReportData.map(({ Batch }: Data) => Batch);
  };
  expect(await list({})).toEqual(expect.arrayContaining(['Large / Red', 'Large / Blue']));
  expect(await list({ SelectedMatrix2Names: 'Blue' })).toEqual(['Large / Blue']);
  const { RegDTO } = await ask('LoadReportComboValues', { ScreenID: idOf('BatchList'), RptDTO: {} });
  expect(RegDTO).toMatchObject({ Matrix1: 'Size', Matrix2: 'Colour' });
});

test('each list tells goods apart, also one beyond the fifth, and after a value got another name', async () => {
  const lists = store.list('MatrixList').length;
  for (let slot = lists + 1; slot <= 6; slot += 1)
    await ask('SaveMatrixList', { CTypeDTO: { ComboType: `List ${slot}` } });
  const { ComboTypeID } = store.find('MatrixList', 'List 6')!;
  for (const ComboName of ['Summer', 'Winter'])
    await ask('SaveMatrixDetails', { ComboDTO: { ComboTypeID, ComboName } });
  expect(await ask('SaveMatrixMaster', { MMDTO: { MatrixName: 'Seasons', Matrix6Required: true } })).toBe('');
  const { ProductID } = store.put('Product', {
    ...store.get('Product', 1),
    ...{ ProductID: 0, ProductName: 'Scarf', AliasName: 'SCARF', Barcode: '' },
    MatrixID: store.find('Matrix', 'Seasons')!.MatrixID,
  });
  const buy = async (seasons: readonly [season: string, pieces: number][]) => {
    const pieces = seasons.reduce((sum, [, some]) => sum + some, 0);
    const { VVDTO: state, BDList } = await type('Purchase', 201, { goods: [[ProductID, pieces]] });
    const BatchInwardJSON = seasons.map(([Matrix6, Qty]) => ({
      ...{ BillingID: BDList[0].BillingID, ProductID, BatchName: Matrix6, Matrix6, Qty, PurchaseRate: 300 },
    }));
    expect(await ask('SaveVoucher', { VVDTO: state, BDList, BatchInwardJSON })).toMatchObject({ Message: '' });
  };
  await buy([
    ['Summer', 5],
    ['Winter', 7],
  ]);
  const winter = store.find('Matrix6', 'Winter')!;
  await ask('SaveMatrixDetails', { ComboDTO: { ...winter, ComboTypeID, ComboName: 'Frost' } });
  await buy([['Frost', 1]]);
  const lying = book.database.prepare('SELECT sum(Qty) AS pieces FROM lying WHERE ProductID = ? AND BatchID = ?');
  const batches = store.batchesOf(ProductID);
  expect(batches.map(({ BatchID, Matrix6 }) => [Matrix6, lying.get(ProductID, BatchID)!.pieces])).toEqual([
    ['Summer', 5],
    ['Frost', 8],
  ]);
});
