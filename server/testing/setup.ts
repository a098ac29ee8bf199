import { afterAll, vi } from 'vitest';

// Test files share processes. Whoever has set the clock leaves it to the next as it was.
afterAll(() => void vi.useRealTimers());
