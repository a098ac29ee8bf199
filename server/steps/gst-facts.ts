import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/** GST numbers of the sample data, whose last character did not fit the others; the one that does stands behind each. */
const numbers = new Map(
  `33AABFS4821K1Z5A 33AAEFS1190C1ZQO 33ABCFK7345D1Z2L 33AADFL6612M1ZTA 33AAGFM2048P1Z92 33AAHFM8123Q1ZLV
  33AAJFR4471R1Z6J 33AAKFV9034S1ZDB 33AALFT5528T1Z1B 33AAMFP3319U1ZXJ 33AANFM7780V1Z82 33AAPFA2265W1ZEO
  33AAQFK6604X1Z3C 29AARFK1187Y1ZMU 29AASFP4402Z1Z7Y 32AATFM8856A1ZK2 33AAUFA5530B1ZFS 33AAVFV2271C1Z44
  29AAWFN9913D1ZSN 33AAXFP3648E1ZAX 33AAYFV7092F1ZPI 33AAKFM4821P1Z6X`
    .split(/\s+/)
    .map((text): [unknown, string] => [text.slice(0, 15), text.slice(0, 14) + text.slice(15)]),
);

/** From 22 September 2025 on, 12 % became 5 % and 28 % became 18 %. */
const successors: Record<number, number> = { 12: 5, 28: 18 };
const since = '2025-09-22';

/** True GST numbers for the sample data, and the rates that the law has now. */
export function gstFacts(records: Records): void {
  const { database } = records;
  const mend = (record: Data | undefined, field: string) => {
    const right = numbers.get(record?.[field]);
    if (right) record![field] = right;
  };
  records.change('Account', ({ Detail }) => mend(Detail, 'GSTNo'));
  records.change('Company', (company) => mend(company, 'GSTNo'));
  records.change('Transport', (transport) => mend(transport, 'TransportGSTNo'));
  const mendVouchers = database.prepare('UPDATE vouchers SET GSTNo = ? WHERE GSTNo = ?');
  for (const [wrong, right] of numbers) mendVouchers.run(right, String(wrong));

  const rates = records.list('GSTRate');
  let last = Math.max(0, ...rates.map((row) => Number(row.GSTMasterID)));
  const insert = database.prepare("INSERT INTO records (kind, id, name, data) VALUES ('GSTRate', ?, ?, ?)");
  const add = (row: Data, IGSTRate: number, ApplicableFrom: string) => {
    const taxes = { IGSTRate, Tax1Rate: IGSTRate / 2, Tax2Rate: IGSTRate / 2 };
    const added: Data = { ...row, ...taxes, ApplicableFrom, GSTMasterID: ++last };
    insert.run(last, added.GSTClassName, JSON.stringify(added));
  };
  for (const row of rates) {
    const isLast = !rates.some(
      (other) => other.GSTClassID === row.GSTClassID && String(other.ApplicableFrom) > String(row.ApplicableFrom),
    );
    if (isLast && successors[row.IGSTRate] && String(row.ApplicableFrom) < since)
      add(row, successors[row.IGSTRate], `${since}T00:00:00`);
  }
  if (!rates.some((row) => row.IGSTRate === 40)) {
    const taken = records.list('GSTClass').map((entry) => entry.GSTClassName);
    const GSTClassName = [...'ABCDEFGHIJKLMNOPQRSTWXYZ'].find((letter) => !taken.includes(letter));
    const { GSTClassID } = GSTClassName ? records.add('GSTClass', { GSTClassName, IsDefault: false }) : {};
    if (GSTClassID) add({ ...rates[0], Tax3Rate: 0, GSTClassID, GSTClassName }, 40, `${since}T00:00:00`);
  }
  records.change('Product', (product) => {
    product.GSTRate = successors[product.GSTRate] ?? product.GSTRate;
  });
}
