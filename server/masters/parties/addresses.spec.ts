import { expect, test } from 'vitest';
import { nameOfAddress } from './addresses.ts';

test.each([
  [{ LocationName: 'Godown', City: 'Salem' }, 'Godown'],
  [
    { DoorNo: '14', Street: 'Salai Road', City: 'Salem', PostalCode: '636001', State: 'Tamil Nadu' },
    '14 Salai Road, Salem 636001, Tamil Nadu',
  ],
  [{ State: 'Kerala' }, 'Kerala'],
  [{}, 'No name'],
])('%j is chosen as "%s"', (address, name) => expect(nameOfAddress(address)).toBe(name));
