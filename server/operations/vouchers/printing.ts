/*
 * Offers the print formats of a voucher, makes its PDF, counts prints, and prepares and sends it
 * by e-mail. Each step that handles a voucher reads it anew through `printable` or `mailable`,
 * which also demand the caller's rights, so no step relies on an earlier one having checked. A
 * letter is first filled with suggestions, comes back from the caller with its changes, and is
 * then laid into the outbox and noted in the logs.
 */
import { printCopies } from '../../../src/app/core/constants/print-copies.ts';
import { isEmailAddress } from '../../../src/app/core/receivers.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { keepFile, keptFile } from '../../basics/files.ts';
import { emlOf } from '../../basics/letters.ts';
import { number } from '../../basics/values.ts';
import { note } from '../../masters/business/action-log.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import { personOf } from '../../masters/business/roles.ts';
import { printFormats, seriesAndPlace, seriesAt } from '../../masters/business/settings.ts';
import { companyAt, locationCompanyOf } from '../../masters/parties/company.ts';
import { senderFor } from '../../masters/parties/senders.ts';
import { printVoucher } from '../../print/voucher.ts';
import { noteMessage } from '../../vouchers/record/log.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import type { StoredVoucher } from '../../vouchers/record/voucher.ts';

/** Where a voucher was written decides on what it is printed. Formats that are meant for its bill type come first. */
const formatsOf = ({ store }: Context, { VoucherTypeID, CompanyID, LocationID, records }: StoredVoucher): Data[] => {
  // Ranks a format 1 if it is for the voucher's bill type, 0 if it is for none in particular, and
  // -1 if it is for another. Without a bill type on the voucher, the general formats therefore
  // lead.
  const isMeant = ({ DefaultBillType }: Data) =>
    !DefaultBillType ? 0 : DefaultBillType === records.BMDTO?.BillType ? 1 : -1;
  // Sorting keeps the given order among equal ranks. Formats for other bill types stay available
  // at the end, and the first of the list is what `PrintReport` falls back on.
  return printFormats(store, VoucherTypeID, locationCompanyOf(store, { CompanyID, LocationID }))
    .sort((one, other) => isMeant(other) - isMeant(one))
    .map(withCopies);
};

/** A format names its copies, or says how many there are: two are the original and the duplicate. */
function withCopies(format: Data): Data {
  // The order of these keys matters, because a mere number of copies is turned into the first so
  // many of them.
  const flags = Object.keys(printCopies);
  const named = flags.some((flag) => isOn(format[flag]));
  // Copies named by the format win over the number. A number of 0 or 1, or none, changes nothing.
  if (named || number(format.BillCopies) < 2) return format;
  // BillCopies 2 sets the first two flags; a number above the count of flags sets them all.
  return { ...format, ...Object.fromEntries(flags.slice(0, number(format.BillCopies)).map((flag) => [flag, true])) };
}

const printable = (context: Context, id: unknown): StoredVoucher => {
  // The voucher is read first because its kind decides for which screens the right is demanded.
  const voucher = stored(context, id);
  demand(context, 'CanPrint', ...voucher.kind.screens);
  return voucher;
};

/** A voucher that the caller may send to others. What he sends is its print. */
const mailable = (context: Context, id: unknown): StoredVoucher => {
  // Goes through `printable`, so mailing needs both rights, to print and to e-mail.
  const voucher = printable(context, id);
  demand(context, 'CanEmail', ...voucher.kind.screens);
  return voucher;
};

/**
 * Splits at commas and semicolons and drops blanks, so "a; b," gives two entries and a missing
 * text gives none.
 */
const addresses = (text: unknown): string[] =>
  String(text ?? '')
    .split(/[,;]/)
    .map((part) => part.trim())
    .filter(Boolean);

/** A line of a letter. Names stand in it as they are written, whatever signs they hold. */
const line = (text: string): string =>
  `<div>${text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`) || '<br>'}</div>`;

/** Each copy that was asked for, once. Nobody has to choose one. */
const copiesOf = (asked: unknown): string[] => {
  // Filtering the known names, not the asked ones, removes unknown and repeated names and fixes
  // the order.
  const copies = Object.values(printCopies).filter((name) => Array.isArray(asked) && asked.includes(name));
  // The single empty name stands for one copy without a title, so there is always something to
  // print.
  return copies.length ? copies : [''];
};

/** Counts a print that is about to be made, and says who makes it. What was printed before is not counted again when it is mailed. */
export function printed({ VouID: id, ListOfCopies, FromMasters }: Data, context: Context): void {
  const { VouID, PrintCount } = printable(context, id);
  // With FromMasters set, only a voucher that was never printed is counted.
  if (FromMasters && PrintCount) return;
  // The count and its log entry are written together or not at all.
  transaction(context.database, () => {
    // The database adds to its own current value, not to the PrintCount read above.
    context.database.prepare('UPDATE vouchers SET PrintCount = PrintCount + 1 WHERE VouID = ?').run(VouID);
    note(context, VouID, 'Printed', copiesOf(ListOfCopies).join(', '));
  });
}

export const printingOperations: Record<string, Handler> = {
  GetVoucherTypePrintList: ({ VTLID }, context) => {
    demandStaff(context);
    return printFormats(context.store, ...seriesAndPlace(VTLID)).map((format) => ({
      ...format,
      VoucherName: format.PrintFormatName,
    }));
  },

  PrintVoucher: ({ VouID }, context) => ({
    Message: 'ShowDialog',
    VTPCombo: formatsOf(context, printable(context, VouID)),
  }),

  PrintReport: async ({ VouID, VTPID, ListOfCopies }, context) => {
    const voucher = printable(context, VouID);
    const formats = formatsOf(context, voucher);
    // An id that is not among the voucher's formats falls back to the first one; with no formats
    // at all, `format` is undefined.
    const format = formats.find(({ VoucherTypePrintID }) => VoucherTypePrintID === number(VTPID)) ?? formats[0];
    const file = await printVoucher(context, voucher, copiesOf(ListOfCopies), format);
    return keepFile(context, `${voucher.VoucherType} ${voucher.FullNo}.pdf`, file);
  },

  LoadEmailValues: ({ EVDTO: letter }, context) => {
    const { store } = context;
    const voucher = mailable(context, letter.VouID);
    const party = store.get('Account', voucher.AccountID) ?? {};
    // Inside this operation `number` is the voucher's title, such as its type and full number, and
    // hides the imported function.
    const number = `${store.get('VoucherType', voucher.VoucherTypeID)?.VoucherName} ${voucher.FullNo}`;
    const writer = personOf(context);
    const sender = senderFor(context, voucher);
    const { PrintName } = companyAt(store, voucher);
    const series = seriesAt(store, voucher.VoucherTypeID, locationCompanyOf(store, voucher));
    // What the person has set for his mails comes first, then what belongs to this kind of voucher.
    const text = writer.DefaultEmailBody || series.DefaultEmailBody;
    // Split into lines because each becomes a block of its own in the HTML body below; an empty
    // entry becomes a blank line.
    const body = text ? String(text).split('\n') : ['Dear customer,', '', `please find our ${number} attached.`];
    const signature = writer.EmailSignature ? String(writer.EmailSignature).split('\n') : [writer.UserName, PrintName];
    // The caller's letter is spread first, so the values worked out here replace whatever it held
    // under the same names.
    return {
      ...letter,
      EmailFrom: sender.address,
      SenderName: sender.name,
      CcEmail: writer.CCEmailIDs ?? '',
      BccEmail: writer.BCCEmailIDs ?? '',
      EmailTo: party.Addresses?.[0]?.EMail ?? '',
      Delivery: 'This server lays e-mails into its folder "outbox". A mail program sends them from there.',
      Subject: writer.DefaultEmailSubject || series.DefaultEmailSubject || `${number} from ${PrintName}`,
      EmailBody: [...body, '', ...signature].map((part) => line(String(part ?? ''))).join(''),
    };
  },

  SendEmail: ({ EVDTO: letter }, context) => {
    // The rights are demanded again, since the letter comes back from the caller and may name
    // another voucher than the one loaded.
    const { VouID, AccountID } = mailable(context, letter.VouID);
    const { EmailFrom, SenderName, EmailTo, CcEmail, BccEmail, Subject, EmailBody, Attachment } = letter;
    // The reply address is looked up here and not taken from the letter, unlike the sender's name
    // and address.
    const { replyTo } = senderFor(context);
    // Counts the parsed addresses, so a field with only a semicolon is refused like an empty one.
    if (!addresses(EmailTo).length) throw new Refusal('Enter the address of the receiver.');
    // Checks all three fields together and names the first bad entry. Copies may be empty, but not
    // wrong.
    const wrong = [EmailTo, CcEmail, BccEmail].flatMap(addresses).find((one) => !isEmailAddress(one));
    if (wrong) throw new Refusal(`"${wrong}" is no e-mail address.`);
    const mail = emlOf({
      sender: { name: SenderName ?? '', address: EmailFrom ?? '', replyTo },
      to: addresses(EmailTo).join(', '),
      cc: addresses(CcEmail).join(', '),
      bcc: addresses(BccEmail).join(', '),
      subject: Subject,
      html: EmailBody ?? '',
      files: [keptFile(context, Attachment)],
    });
    // Comes after all checks and before the two notes, so a refused letter leaves neither a mail
    // nor a log entry.
    context.outbox('e-mail.eml', mail);
    note(context, VouID, 'Mailed', EmailTo);
    // The log keeps plain text. Ends of blocks and line breaks must become newlines before the
    // remaining tags are removed, or the lines would run together.
    const text = String(EmailBody ?? '')
      .replace(/<\/(p|div)>|<br\s*\/?>/g, '\n')
      .replace(/<[^>]*>/g, '')
      .trim();
    const Receiver = context.store.get('Account', AccountID)?.AccountName;
    // The note above belongs to the voucher's actions; this one also keeps the subject and the
    // text that was sent.
    noteMessage(context, { Way: 'Email', Receiver, Address: EmailTo, Subject, Message: text, VouID });
    return '';
  },
};
