import { addressOf } from './addresses.ts';
import type { Screen } from './screens.ts';
import { kindOf, voucherKinds } from './voucher-kinds.ts';
import { type Data, isOn } from '../../kit/data.ts';

/** A journal of a point-of-sale type is a GST journal; its behaviour tells inward (-1) from outward. */
function screenOfType(voucherType: string, isPOSType: boolean, behaviour: number): Screen | undefined {
  const kinds = Object.values(voucherKinds).filter(({ type }) => type === voucherType);
  const [first] = kinds;
  const taxed = kinds.find((kind) => kind.rows === 'taxes' && (kind.behaviour === -1) === (behaviour === -1));
  const kind = isPOSType && taxed ? taxed : first;
  return kind?.screens[0];
}

/** The address at which a voucher is entered, or undefined when its type has no screen. */
export function voucherAddress(
  voucherType: string,
  isPOSType: boolean,
  behaviour: number,
  phone = false,
): string | undefined {
  const screen = screenOfType(voucherType, isPOSType, behaviour);
  return screen && addressOf(screen, phone);
}

/** The screen that opens a voucher of a series: that of a post-dated receipt is another than that of a receipt. */
export function screenOfSeries(series: Data): Screen | undefined {
  const { Kind, VoucherType, IsPOSType, Behaviour } = series;
  // What was sold at the counter is opened as an invoice, which shows all of it.
  const own = Kind && kindOf(series)?.screens.at(-1);
  return own || screenOfType(VoucherType, isOn(IsPOSType), Behaviour);
}
