import { test } from 'vitest';
import type { Screen } from '../../src/app/core/constants/screens.ts';
import { startChooser } from '../testing/options.ts';
import { tradingReports } from './trade/trading.ts';

const { check } = await startChooser();

test.each(Object.keys(tradingReports) as Screen[])('%s shows something, and each of its options changes that', check);
