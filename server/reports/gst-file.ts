/*
 * Regroups the sales lines of a period into nested plain data for filing. Each line arrives from
 * returnLines with its section set; salesReturn picks lines by section and groups them by buyer
 * and bill, by state, or by state and rate. For a bill, invoice or note adds its own head to what
 * document gives, and items and sums work out the amounts per rate.
 */
import type { Data } from '../../src/app/kit/data.ts';
import { states } from '../../src/app/core/constants/states.ts';
import { returnLines } from './gst-reports.ts';
import { add, type Request, round } from './request.ts';
import { signOf } from './voucher-registers.ts';

const day = (text: string) => text.slice(0, 10).split('-').reverse().join('-');
/**
 * Groups keep the order in which their keys first appear and hold at least one row, so reading
 * own[0] below is sound.
 */
const groups = (rows: readonly Data[], key: (row: Data) => unknown) => [...Map.groupBy(rows, key).values()];
/**
 * With sign set, returns are subtracted. Single documents go without it, as a note tells its
 * direction by ntty.
 */
const sums = (rows: readonly Data[], sign = false): Data => {
  const of = (field: string) => round(add(rows, field, sign ? signOf : undefined));
  return { txval: of('TaxableAmount'), iamt: of('IGST'), camt: of('CGST'), samt: of('SGST'), csamt: of('Cess') };
};
/**
 * Lines of 100 and 200 at 18 and one of 50 at 5 give two entries: num 1 with txval 300 and num 2
 * with txval 50.
 */
const items = (lines: readonly Data[]): Data[] =>
  groups(lines, (line) => line.GSTRate).map((own, index) => ({
    num: index + 1,
    itm_det: { rt: own[0].GSTRate, ...sums(own) },
  }));

/** What an invoice and a note to one both tell. */
const document = (lines: Data[]): Data => ({
  val: lines[0].VoucherAmount,
  pos: states[lines[0].State] ?? '',
  rchrg: 'N',
  inv_typ: 'R',
  itms: items(lines),
});
const invoice = (lines: Data[]): Data => ({
  inum: lines[0].DocNo,
  idt: day(lines[0].VouDate),
  ...document(lines),
});
const note = (lines: Data[]): Data => ({
  ntty: 'C',
  nt_num: lines[0].DocNo,
  nt_dt: day(lines[0].VouDate),
  ...document(lines),
});

/** The sales return as the tax portal reads it. Within a quarter only dealings with registered buyers are told. */
export function salesReturn(request: Request, quarterly: boolean): Data {
  const { context, to } = request;
  const { GSTNo = '' } = context.store.get('Company', context.place.CompanyID) ?? {};
  const lines = returnLines(request, false);
  const section = (text: string) => lines.filter((line) => line.section.startsWith(text));
  const registered = (own: Data[], name: string, build: (lines: Data[]) => Data) =>
    groups(own, (line) => line.GSTNo).map((party) => ({
      ctin: party[0].GSTNo,
      [name]: groups(party, (line) => line.VouID).map(build),
    }));
  // The period is month before year: a request up to 2026-04-30 gives 042026.
  const file = {
    gstin: GSTNo,
    fp: to.slice(5, 7) + to.slice(0, 4),
    b2b: registered(section('B2B'), 'inv', invoice),
    cdnr: registered(section('Credit/Debit Notes (9B) (Registered)'), 'nt', note),
  };
  if (quarterly) return file;
  return {
    ...file,
    b2cl: groups(section('B2C (Large)'), (line) => line.State).map((own) => ({
      pos: states[own[0].State] ?? '',
      inv: groups(own, (line) => line.VouID).map((bill) => {
        // The state stands once on the group around the bills, so pos is dropped here along with
        // the type fields.
        const { inum, idt, val, itms } = invoice(bill);
        return { inum, idt, val, itms };
      }),
    })),
    b2cs: groups(section('B2C (Small)'), (line) => `${line.State} ${line.GSTRate}`).map((own) => ({
      sply_ty: add(own, 'IGST') ? 'INTER' : 'INTRA',
      typ: 'OE',
      pos: states[own[0].State] ?? '',
      rt: own[0].GSTRate,
      ...sums(own, true),
    })),
    hsn: {
      data: groups(lines, (line) => `${line.HSNCode} ${line.UnitName} ${line.GSTRate}`).map((own, index) => ({
        num: index + 1,
        hsn_sc: own[0].HSNCode,
        uqc: own[0].UnitName,
        rt: own[0].GSTRate,
        qty: round(add(own, 'Qty', signOf)),
        ...sums(own, true),
      })),
    },
  };
}
