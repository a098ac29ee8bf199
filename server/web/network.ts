import { isIPv4 } from 'node:net';
import { networkInterfaces } from 'node:os';

/** Where other machines of the local network find this one. */
export const ownAddresses = (): string[] =>
  Object.values(networkInterfaces()).flatMap((cards = []) =>
    cards.filter(({ internal, address }) => !internal && isIPv4(address)).map(({ address }) => address),
  );
