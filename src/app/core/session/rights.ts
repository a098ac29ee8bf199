import { DestroyRef, inject } from '@angular/core';
import { isOn } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { live } from '../../kit/live.ts';
import { Ask, type AskOptions } from '../ask.ts';
import { AuthService } from '../calls/auth-service.ts';
import { ScreenPermission } from '../records/screens.ts';
import { AppService } from './app-service.ts';

export type Right = keyof ScreenPermission & `Can${string}`;

/** These are granted unless the server's record says no. */
const usual = { CanPrint: true, CanExport: true, CanEmail: true, CanSMS: true, CanDrill: true };

/**
 * What the signed-in person may do on a screen. Each screen that opens makes one and lets it `learn` first; until the
 * server has answered nothing is allowed. Make it where `inject` may be called. The server checks every right again.
 */
export class Rights {
  private readonly app = inject(AppService);
  private readonly ask = inject(Ask);
  private readonly auth = inject(AuthService);
  private readonly messages = inject(Messages);
  private readonly screen = inject(DestroyRef);
  granted: ScreenPermission = ScreenPermission();
  /** The server was asked and has not answered. */
  isUnanswered = false;

  constructor() {
    return live(this);
  }

  /**
   * Asks the server. Answers whether the screen may open, which needs the right to view or to add. Undefined stands for no
   * answer, which grants nothing: the person has read why, or has left already.
   */
  async learn(ScreenID: number, how: AskOptions = { opening: true }): Promise<boolean | undefined> {
    if (this.app.isAdmin()) return true;
    this.isUnanswered = true;
    const told = await this.ask(this.auth.GetRoleScreenSettings(ScreenID), how);
    if (!told || this.screen.destroyed) return undefined;
    this.isUnanswered = false;
    this.granted = { ...usual, ...told };
    return this.may('CanView') || this.may('CanAdd');
  }

  may(right: Right): boolean {
    return this.app.isAdmin() || isOn(this.granted[right]);
  }

  /** Whether the person may do it. Whoever may not is told so. */
  async allows(right: Right): Promise<boolean> {
    if (this.may(right)) return true;
    await this.messages.alert('Permission denied.');
    return false;
  }
}
