import { addressOf } from '../constants/addresses.ts';
import { voucherKinds } from '../constants/voucher-kinds.ts';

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
