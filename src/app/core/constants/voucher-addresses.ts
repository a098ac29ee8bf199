import { addressOf } from './addresses.ts';
import { kindOf, voucherKinds } from './voucher-kinds.ts';
import { type Data, isOn } from '../../kit/data.ts';

/**
 * The address at which a voucher is opened, or undefined when its type has no screen. A journal of a point-of-sale type
 * is a GST journal; its behaviour tells inward (-1) from outward.
 */
export function voucherAddress(
  voucherType: string,
  isPOSType: boolean,
  behaviour: number,
  phone = false,
): string | undefined {
  const kinds = Object.values(voucherKinds).filter(({ type }) => type === voucherType);
  const [first] = kinds;
  const taxed = kinds.find((kind) => kind.rows === 'taxes' && (kind.behaviour === -1) === (behaviour === -1));
  const kind = isPOSType && taxed ? taxed : first;
  return kind && addressOf(kind.screens[0], phone);
}

/** The address at which a voucher of a series is opened: a post-dated receipt has another screen than a receipt. */
export function seriesAddress(series: Data, phone = false): string | undefined {
  const { Kind, VoucherType, IsPOSType, Behaviour } = series;
  // What was sold at the counter is opened as an invoice, which shows all of it.
  const screen = Kind && kindOf(series)?.screens.at(-1);
  return screen ? addressOf(screen, phone) : voucherAddress(VoucherType, isOn(IsPOSType), Behaviour, phone);
}
