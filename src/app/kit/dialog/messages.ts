import { inject, Service, signal } from '@angular/core';
import { Keys } from '../keys.ts';
import { dialogKind } from './dialog.ts';
import { Dialogs } from './dialogs.ts';
import { type Answer, type Message, MessageBox, type MessageIcon } from './message-box.ts';

const messageBox = dialogKind<Message, Answer>({
  title: ({ title, text }) => title ?? text ?? '',
  size: ['400px'],
  message: true,
  // A complaint has one button, and nothing goes on as if it had not been there.
  agrees: ({ button }, { asked, buttons, icon }) =>
    icon === 'info' && !asked ? true : button === 0 && (buttons.length > 1 || icon === 'success'),
  // Part of the first load: the box that says that the server is gone can't be fetched from it.
  load: async () => MessageBox,
});

const offerBox = { ...messageBox, expected: true };

/** What somebody may overlook. A command ends it, but not before there was time to read it. */
interface Reminder {
  text: string;
  about: string;
  readBy: number;
  hasEnded?: boolean;
}

/** Says things to the person: boxes that wait for an answer, and notices that don't. */
@Service()
export class Messages {
  private readonly dialogs = inject(Dialogs);
  private expiry?: ReturnType<typeof setTimeout>;
  private news = { text: '', until: 0 };
  private reminders: Reminder[] = [];
  /** The notice on the screen, shown by the application frame, and whether something has succeeded. */
  readonly noticed = signal<{ text: string; isGood: boolean } | undefined>(undefined);

  constructor() {
    inject(Keys).begins = () => {
      if (!this.reminders.length) return;
      for (const reminder of this.reminders) reminder.hasEnded = true;
      this.show();
    };
  }

  /** A box with one button. */
  async alert(text: string, icon: MessageIcon = 'warning', title?: string): Promise<void> {
    await this.dialogs.open(messageBox, { text, icon, title, buttons: ['OK'] });
  }

  /** Says what has to be read before a command is given once more. Its key need not wait for the button. */
  async first(text: string): Promise<void> {
    await this.dialogs.open(messageBox, { text, icon: 'info', buttons: ['OK'], comesFirst: true });
  }

  /**
   * Tells of something that can be told again, or that is tried again as soon as somebody types. Typing on takes the box away,
   * and loses nothing; `passed` hears of it.
   */
  async mention(text: string, icon: MessageIcon, passed?: () => void): Promise<void> {
    await this.dialogs.open(offerBox, { text, icon, buttons: ['OK'], passes: true, passed });
  }

  /** A question; true only for the first button. Escape and the close icon count as no. */
  async confirm(
    title: string,
    text?: string,
    buttons: readonly [string, string] = ['Yes', 'Cancel'],
  ): Promise<boolean> {
    return (await this.dialogs.open(messageBox, { title, text, icon: 'warning', buttons }))?.button === 0;
  }

  /**
   * Browsers open windows and hand over files only right after a touch or key. Where the last one was too long ago, because
   * the file took its time, this asks for another.
   */
  async ready(file: string, next: string): Promise<boolean> {
    return navigator.userActivation.isActive || this.confirm(`${file} is ready.`, '', [next, 'Cancel']);
  }

  /** A question that comes every time. Typing on means no, and nothing of it is lost. */
  async offer(
    title: string,
    text: string,
    buttons: readonly [string, string] = ['Yes', 'Cancel'],
    more?: Pick<Message, 'stays'>,
  ): Promise<boolean> {
    const answer = await this.dialogs.open(offerBox, { title, text, icon: 'warning', buttons, passes: true, ...more });
    return answer?.button === 0;
  }

  /** A question before something is lost for good. The button that keeps it has the focus. */
  async warn(title: string, text?: string, buttons: readonly [string, string] = ['Yes', 'Cancel']): Promise<boolean> {
    const answer = await this.dialogs.open(messageBox, { title, text, icon: 'warning', buttons, keeps: 1 });
    return answer?.button === 0;
  }

  /** A choice between several; the index of the chosen button, undefined when none was chosen. */
  async choose(title: string, buttons: readonly string[], text?: string): Promise<number | undefined> {
    return (await this.dialogs.open(messageBox, { title, text, icon: 'info', buttons }))?.button;
  }

  /**
   * Asks for a text, such as a code that the customer was sent; undefined when the person gives up. `problem` says what
   * is wrong with a text, and keeps the box open.
   */
  async ask(
    title: string,
    caption: string,
    problem: (text: string) => string | undefined = () => undefined,
  ): Promise<string | undefined> {
    const asked = { caption, problem };
    const answer = await this.dialogs.open(messageBox, { title, asked, icon: 'info', buttons: ['OK', 'Cancel'] });
    return answer?.button === 0 ? answer.text : undefined;
  }

  /** Good news. It takes no focus, so typing goes on, and leaves by itself. */
  notice(text: string): void {
    this.news = { text, until: performance.now() + 4000 };
    this.show();
  }

  /**
   * Tells what somebody may overlook, such as goods that are still open. It stays until the next command, or until something else is told
   * about the same, or nothing any more: "".
   */
  remind(text: string, about = text): void {
    const others = this.reminders.filter((reminder) => reminder.about !== about);
    this.reminders = [...others, { text, about, readBy: performance.now() + 5000 + 60 * text.length }];
    this.show();
  }

  /** Takes the notice from the screen. */
  read(): void {
    this.news.text = '';
    this.reminders = [];
    this.show();
  }

  /** Shows whatever has not ended, together, and comes back when the next of it does. */
  private show(): void {
    const now = performance.now();
    if (this.news.until <= now) this.news.text = '';
    this.reminders = this.reminders.filter(({ hasEnded, readBy }) => !hasEnded || readBy > now);
    const isGood = !!this.news.text;
    const text = [this.news, ...this.reminders].flatMap((told) => told.text || []).join(' · ');
    this.noticed.set(text ? { text, isGood } : undefined);
    clearTimeout(this.expiry);
    const ends = this.reminders.flatMap(({ hasEnded, readBy }) => (hasEnded ? readBy : []));
    if (isGood) ends.push(this.news.until);
    if (ends.length) this.expiry = setTimeout(() => this.show(), Math.min(...ends) - now);
  }
}
