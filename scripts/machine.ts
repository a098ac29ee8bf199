import { totalmem } from 'node:os';

/** The memory that processes may take here. A container often has less than its machine. */
export const gigabytes = Math.min(totalmem(), process.constrainedMemory() || Infinity) / 2 ** 30;
