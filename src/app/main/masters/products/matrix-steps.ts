import { addressOf } from '../../../core/constants/addresses.ts';
import type { Screen } from '../../../core/constants/screens.ts';
import type { Command } from '../../../kit/page/command.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

const steps: readonly (readonly [caption: string, screen: Screen])[] = [
  ['Matrix List', 'ProductMatrixLists'],
  ['Matrix Details', 'ProductMatrixDetails'],
  ['Matrix Master', 'ProductMatrixMaster'],
];

/**
 * Goods in sizes and colours take three screens: the first says that there are sizes, the second which, and the third what
 * has them. Nobody would guess that, so each leads to the other two.
 */
export const otherSteps =
  (own: Screen) =>
  ({ app, router }: RecordScreen): Command[] =>
    steps
      .filter(([, screen]) => screen !== own)
      .map(([caption, screen]) => ({
        caption,
        look: 'plain',
        shown: () => app.opens(screen),
        run: () => router.navigateByUrl(addressOf(screen)),
      }));
