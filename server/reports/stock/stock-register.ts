import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayText as shortDay } from '../../../src/app/kit/dates.ts';
import { dayText } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { add, monthOf, type Report, type Request, round } from '../shared/request.ts';
import { placesOf } from '../shared/voucher-registers.ts';
import { atLocation, quantity, rateIn } from './movements.ts';
import { type Flow, flowsOf } from './flows.ts';
import { type Shelf, shelvesOf, weightsIn, weightsOf } from './shelves.ts';
import { besideMovements, inUnits } from './stock-columns.ts';

/** What a line tells of one movement of goods. */
function lines({ accounts, context }: Request): (flow: Flow) => Data {
  const warehouses = context.store.names('Warehouse');
  return (flow) => ({
    Batch: flow.Batch,
    BatchID: flow.BatchID,
    TaxAmount: flow.TaxAmount,
    VouID: flow.VouID,
    day: flow.VouDate,
    VouDate: dayText(flow.VouDate),
    // What was billed to another place is known by its bill.
    VoucherType: flow.BilledBy ?? flow.VoucherType,
    VNo: flow.FullNo,
    Description: accounts.get(flow.AccountID)?.AccountName ?? flow.VoucherType,
    Warehouse: warehouses.get(flow.WarehouseID),
    InwQty: flow.QtyIn,
    InwAmount: flow.InwAmount,
    OutQty: flow.QtyOut,
    OutAmount: flow.OutAmount,
    ...weightsIn(flow),
  });
}

const came = ['InwQty', 'InwAmount', 'InGWgt', 'InNWgt'];
const went = ['OutQty', 'OutAmount', 'OutGWgt', 'OutNWgt'];

/** How much of a day's text names its month, and how much the day itself. */
const [month, wholeDay] = [7, 10];

/** The lines of each month or day as one, which no voucher stands behind. */
const together = (rows: readonly Data[], period: number): Data[] =>
  [...Map.groupBy(rows, ({ day }) => day.slice(0, period)).values()].map((group) => ({
    ...group[0],
    VouID: 0,
    BatchID: 0,
    VoucherType: '',
    VNo: '',
    Description: period === month ? monthOf(group[0].day) : shortDay(group[0].day),
    ...Object.fromEntries([...came, ...went].map((field) => [field, add(group, field)])),
  }));

/** Every movement of a product with the stock after it; or its months or days, as the view asks. */
export const stockRegister: Report = (request) => {
  const { DTO, context, products, from } = request;
  const places = placesOf(request);
  const period = [undefined, month, wholeDay][number(DTO.ReportView)];
  const only = { 'Inward Vouchers Only': 'Inw', 'Outward Vouchers Only': 'Out' }[DTO.Vouchers as string];
  // A month adds up both sides, and whoever asked for one of them reads that alone.
  const untold = period && only ? (only === 'Inw' ? went : came) : [];
  const blank = Object.fromEntries(untold.map((field) => [field, 0]));
  const lineOf = lines(request);
  const moved = Map.groupBy(besideMovements(request, flowsOf(request)), atLocation);
  const earlier = context.database.prepare(
    'SELECT 1 FROM movements WHERE CompanyID = ? AND ProductID = ? AND LocationID = ? AND VouDate < ? LIMIT 1',
  );
  const wasThere = ({ ProductID, LocationID }: Shelf) =>
    earlier.get(context.place.CompanyID, ProductID, LocationID, from);
  return [...Map.groupBy(shelvesOf(request), atLocation)].flatMap(([key, shelves]) => {
    const { ProductID, ProductName, UnitName, HSNCode } = products.get(shelves[0].ProductID)!;
    const shared = { ...places(shelves[0].LocationID), ProductID, ProductName, UnitName, HSNCode };
    const [OpAmount, ClAmount] = [round(add(shelves, 'OpAmount')), round(add(shelves, 'ClAmount'))];
    let ClQty = add(shelves, 'OpQty');
    const { OpGWgt = 0, OpNWgt = 0 } = weightsOf(shelves);
    let [ClGWgt, ClNWgt] = [OpGWgt, OpNWgt];
    const first = {
      ...shared,
      VouDate: dayText(from),
      Description: 'Opening Stock',
      InwQty: Math.max(0, ClQty),
      InwAmount: OpAmount,
      ClQty,
      OutQty: Math.max(0, -ClQty),
      OutAmount: 0,
      ...{ InGWgt: OpGWgt, InNWgt: OpNWgt, ClGWgt, ClNWgt },
    };
    const rows = (moved.get(key) ?? []).map((flow): Data => ({ ...shared, ...lineOf(flow) }));
    // What came and went explains what lies there now, but for goods that others of them made dearer or cheaper.
    const rest = round(OpAmount + add(rows, 'InwAmount') - add(rows, 'OutAmount') - ClAmount);
    const balanced = (period ? together(rows, period) : rows)
      .map(({ day: _, ...all }): Data => {
        ClQty = quantity(ClQty + all.InwQty - all.OutQty);
        ClGWgt = quantity(ClGWgt + all.InGWgt - all.OutGWgt);
        ClNWgt = quantity(ClNWgt + all.InNWgt - all.OutNWgt);
        const row: Data = { ...all, ...blank };
        return { ...row, ClGWgt, ClNWgt, InwRate: rateIn(row, 'Inw'), OutRate: rateIn(row, 'Out'), ClQty };
      })
      .filter((row) => !only || row[`${only}Qty`] || row[`${only}Amount`]);
    const last = { ...shared, Description: 'Revaluation', InwQty: 0, OutQty: 0, OutAmount: rest, ClQty };
    const isTold = rest && !only && isOn(DTO.ShowAmount);
    return inUnits(request, [...(wasThere(shelves[0]) ? [first] : []), ...balanced, ...(isTold ? [last] : [])]);
  });
};
