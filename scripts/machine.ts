import { availableParallelism, totalmem } from 'node:os';

/** The memory that may be taken here. A container often has less than its machine. */
export const gigabytes = Math.min(totalmem(), process.constrainedMemory() || Infinity) / 2 ** 30;

/** How many processes test files side by side. Each takes up to a gigabyte, and other checks run beside them. */
export const processes = Math.max(1, Math.floor(Math.min(availableParallelism(), gigabytes / 4)));
