import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

const contractAnalysis = 67;

/**
 * Whoever could print a bill could mail it, too, whatever his role said of "Email". Now the role decides. Where nobody has ever ticked
 * that, people go on to mail what they print. Reminders of contracts always asked for the right.
 */
export function mailedPapers(records: Records): void {
  records.change('Role', ({ Screens = [] }) => {
    const papers = (Screens as Data[]).filter(({ ScreenID }) => ScreenID !== contractAnalysis);
    if (papers.some(({ CanEmail }) => CanEmail)) return;
    for (const screen of papers) if (screen.CanPrint) screen.CanEmail = true;
  });
}
