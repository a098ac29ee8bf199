import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import type { Goods } from '../testing/clerk.ts';
import { startReader } from '../testing/reader.ts';

// Each of three articles came today: one here with a note, one was bought by somebody else, and one at the branch.

const { article, ask, database, goTo, save, stop, store } = await startReader();
afterAll(stop);

const bought = () => article([['Purchase', 201, today(), 5]]);
const [own, ofClerk] = [await article([['Receipt Note', 201, today(), 5]]), await bought()];
const clerk = 2;
database.exec(
  `UPDATE actions SET UserID = ${clerk} WHERE VouID IN (SELECT VouID FROM items WHERE ProductID = ${ofClerk})`,
);
goTo(2);
const atBranch = await bought();
goTo(1);
const shelf = 9;
database.exec(`UPDATE movements SET WarehouseID = ${shelf} WHERE ProductID = ${atBranch}`);
const other = store.put('Company', { ...store.get('Company', 1), CompanyID: 0, CompanyName: 'Sister' }).CompanyID;

test.each<[status: string, options: Data, articles: number[]]>([
  ['Purchased Today', {}, [own, ofClerk]],
  ['Purchased Today', { LocationIDs: '2' }, [atBranch]],
  ['Purchased Today', { LocationIDs: '1,2' }, [own, ofClerk, atBranch]],
  ['Purchased Today', { WarehouseIDs: String(shelf) }, [atBranch]],
  ['Purchased Today', { UserIDs: String(clerk) }, [ofClerk]],
  ['Purchased Today', { CompanyIDs: String(other) }, []],
  ['In Stock', {}, [own, ofClerk]],
  ['In Stock', { LocationIDs: '2' }, [atBranch]],
  ['In Stock', { UserIDs: String(clerk) }, [ofClerk]],
  ['All Products', {}, [own, ofClerk, atBranch]],
  ['All Products', { LocationIDs: '2' }, [atBranch]],
  ['All Products', { UserIDs: String(clerk) }, [ofClerk]],
])('%s with %j: labels for the goods that were chosen', async (Status_Sort, options, articles) => {
  const { ReportData } = await ask('BarcodeReport', { RptDTO: { Status_Sort, ...options } });
  const listed = ReportData.map(({ ProductID }: Data) => ProductID);
  expect([own, ofClerk, atBranch].filter((id) => listed.includes(id))).toEqual(articles);
});

test('its dialog offers what chooses some of the goods, and nothing else', async () => {
  const { RegDTO } = await ask('LoadBarcodePrintingComboValues', {});
  const general = ['Company', 'Location', 'Warehouse', 'User', 'Terminal'].map((kind) => `Selected${kind}Names`);
  expect(general.filter((field) => RegDTO.NotOffered.includes(field))).toEqual(['SelectedTerminalNames']);
});

test('a purchase has labels for the goods that it bills, also if they came with a note before', async () => {
  const book = await bought();
  const note = await save('Receipt Note', 201, {
    goods: [
      [own, 5],
      [book, 5],
    ],
  });
  const [first] = database.prepare('SELECT BillingID FROM items WHERE VouID = ? ORDER BY SNo').all(note);
  const goods: Goods[] = [
    [own, 3, { RefBillingID: Number(first.BillingID), Rate: 50 }],
    [ofClerk, 2],
  ];
  const bill = await save('Purchase', 201, { goods });
  const labelsOf = async (id: number) => {
    const { ReportData } = await ask('BarcodeReport', { RptDTO: { VouIDs: String(id) } });
    return ReportData.map(({ ProductID, PrintCopies }: Data) => [ProductID, PrintCopies]);
  };
  expect(await labelsOf(note)).toEqual([
    [own, 5],
    [book, 5],
  ]);
  expect(await labelsOf(bill)).toEqual([
    [own, 3],
    [ofClerk, 2],
  ]);
});
