import { randomUUID } from 'node:crypto';

/** Who writes. Answers go to `replyTo`, if that is another address. */
export interface Sender {
  name: string;
  address: string;
  replyTo?: string;
}

interface Mail {
  sender: Sender;
  /** Addresses, with commas between them. */
  to: string;
  cc?: string;
  bcc?: string;
  subject: string;
  text?: string;
  html?: string;
  files?: readonly { name: string; content: Buffer }[];
}

const plain = /^[ -~]*$/;
const onOneLine = (text: unknown): string =>
  String(text ?? '')
    .replace(/\s+/g, ' ')
    .trim();

/** Headers hold plain letters only. Others are written in words of at most 75 signs each, which mail programs join again. */
function header(text: unknown): string {
  const line = onOneLine(text);
  if (plain.test(line)) return line;
  const words = line.match(/.{1,10}/gu) ?? [];
  return words.map((word) => `=?UTF-8?B?${Buffer.from(word).toString('base64')}?=`).join('\r\n ');
}

const named = ({ name, address }: Sender): string => {
  const shown = plain.test(name) ? `"${onOneLine(name).replace(/["\\]/g, '\\$&')}"` : header(name);
  return address && `${shown} <${onOneLine(address)}>`;
};

const inLines = (content: Buffer): string => content.toString('base64').replace(/.{76}(?=.)/g, '$&\r\n');

/**
 * A whole e-mail as text: mail programs open it from an `.eml` file, with what is attached, and send it. It begins with its
 * receiver, for whoever looks for a letter in the folder.
 */
export function emlOf({ sender, to, cc, bcc, subject, text = '', html, files = [] }: Mail): string {
  const headers = [
    ['To', onOneLine(to)],
    ['From', named(sender)],
    ['Reply-To', onOneLine(sender.replyTo)],
    ['Cc', onOneLine(cc)],
    ['Bcc', onOneLine(bcc)],
    ['Subject', header(subject)],
    ['Date', new Date().toUTCString().replace('GMT', '+0000')],
    ['MIME-Version', '1.0'],
    // Opens it as a draft that can be sent.
    ['X-Unsent', '1'],
  ];
  const body = [
    `Content-Type: text/${html === undefined ? 'plain' : 'html'}; charset=utf-8`,
    'Content-Transfer-Encoding: 8bit',
    '',
    // Mail servers want short lines.
    (html?.replaceAll('</div>', '</div>\n') ?? text).replace(/\r?\n/g, '\r\n'),
  ];
  const lines = headers.filter(([, value]) => value).map((line) => line.join(': '));
  if (!files.length) return [...lines, ...body].join('\r\n');
  const edge = randomUUID();
  const parts = files.flatMap(({ name, content }) => [
    `--${edge}`,
    'Content-Type: application/pdf',
    `Content-Disposition: attachment; filename*=UTF-8''${encodeURIComponent(name)}`,
    'Content-Transfer-Encoding: base64',
    '',
    inLines(content),
  ]);
  const mixed = `Content-Type: multipart/mixed; boundary="${edge}"`;
  return [...lines, mixed, '', `--${edge}`, ...body, ...parts, `--${edge}--`, ''].join('\r\n');
}
