import type { Records } from './records.ts';

const contractAnalysis = 67;

/**
 * Whoever could print a bill could mail it, too, whatever his role said of "Email". Now the role decides. Where nobody has ever ticked
 * that, people go on to mail what they print. Reminders of contracts always asked for the right.
 */
export function mailedPapers(records: Records): void {
  records.change('Role', ({ Screens = [] }) => {
    if (Screens.some((screen: { CanEmail?: boolean }) => screen.CanEmail)) return;
    for (const screen of Screens) if (screen.CanPrint && screen.ScreenID !== contractAnalysis) screen.CanEmail = true;
  });
}
