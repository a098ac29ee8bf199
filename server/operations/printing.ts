import { randomUUID } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Data } from '../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../context.ts';
import { demandStaff } from '../masters/keeping.ts';
import { printVoucher } from '../print/voucher.ts';
import { demand, stored } from '../vouchers/access.ts';

/** How vouchers are printed. An invoice asks which copies. */
const formats = (voucherType: string): Data[] => [
  {
    ...{ VoucherTypePrintID: 1, PrintFormatName: 'A4', PrintPreview: true, Original: true },
    ...(voucherType === 'Sale' && { Duplicate: true }),
  },
];

const printable = (context: Context, id: unknown): Data => {
  const voucher = stored(context, id);
  demand(context, 'CanPrint', voucher['VoucherType']);
  return voucher;
};

const address = /^[^\s@<>,;]+@[^\s@<>,;]+\.[^\s@<>,;]+$/;
const addresses = (text: unknown): string[] =>
  String(text ?? '')
    .split(/[,;]/)
    .map((part) => part.trim())
    .filter(Boolean);

export const printingOperations: Record<string, Handler> = {
  GetVoucherTypePrintList: (_, context) => {
    demandStaff(context);
    return formats('').map((format) => ({ ...format, VoucherName: format['PrintFormatName'] }));
  },

  PrintVoucher: ({ VouID }, context) => ({
    Message: 'ShowDialog',
    VTPCombo: formats(printable(context, VouID)['VoucherType']),
  }),

  /** Files are open to whoever knows their name, so nobody can guess it. */
  PrintReport: async ({ VouID, ListOfCopies, FromMasters }, context) => {
    const voucher = printable(context, VouID);
    const copies = (ListOfCopies as string[]).length ? ListOfCopies : [''];
    const file = await printVoucher(context, voucher, copies);
    const name = `${voucher['VoucherType']} ${voucher['VouNo']} ${randomUUID()}.pdf`.replaceAll(' ', '-');
    writeFileSync(join(context.files, name), file);
    if (!FromMasters)
      context.database.prepare('UPDATE vouchers SET PrintCount = PrintCount + 1 WHERE VouID = ?').run(voucher['VouID']);
    return name;
  },

  LoadEmailValues: ({ EVDTO: letter }, context) => {
    const { store, place, caller } = context;
    const voucher = printable(context, letter['VouID']);
    const { CompanyName, Email } = store.get('Company', place.CompanyID)!;
    const party = store.get('Account', voucher['AccountID']) ?? {};
    const number = `${store.get('VoucherType', voucher['VoucherTypeID'])?.['VoucherName']} ${voucher['VouNo']}`;
    return {
      ...{ ...letter, EmailFrom: Email ?? '', SenderName: CompanyName, CcEmail: '', BccEmail: '' },
      EmailTo: party['Addresses']?.[0]?.EMail ?? '',
      Subject: `${number} from ${CompanyName}`,
      EmailBody: `<div>Dear customer,</div><div><br></div><div>please find our ${number} attached.</div><div><br></div>
        <div>${caller.kind === 'User' ? (store.get('User', caller.id)?.['UserName'] ?? '') : ''}</div><div>${CompanyName}</div>`,
    };
  },

  SendEmail: ({ EVDTO: letter }, context) => {
    printable(context, letter['VouID']);
    const { EmailFrom, SenderName, EmailTo, CcEmail, BccEmail, Subject, EmailBody, Attachment } = letter;
    if (!addresses(EmailTo).length) throw new Refusal('Enter the address of the receiver.');
    const wrong = [EmailTo, CcEmail, BccEmail].flatMap(addresses).find((one) => !address.test(one));
    if (wrong) throw new Refusal(`"${wrong}" is no e-mail address.`);
    const lines = [
      ...[`From: ${SenderName} <${EmailFrom}>`, `To: ${EmailTo}`, `Cc: ${CcEmail}`, `Bcc: ${BccEmail}`],
      ...[`Subject: ${Subject}`, `Attachment: ${Attachment}`],
    ];
    context.outbox('e-mail.txt', `${lines.map((line) => line.replace(/[\r\n]+/g, ' ')).join('\n')}\n\n${EmailBody}\n`);
    return '';
  },
};
