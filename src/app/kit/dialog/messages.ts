import { inject, Service, signal } from '@angular/core';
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

/** Says things to the person: boxes that wait for an answer, and notices that don't. */
@Service()
export class Messages {
  private readonly dialogs = inject(Dialogs);
  private expiry?: ReturnType<typeof setTimeout>;
  /** What stands on the screen, and until when. A notice gives way to the next one, a reminder to none. */
  private told: { text: string; until: number; stays: boolean }[] = [];
  /** The notice on the screen, shown by the application frame. */
  readonly noticed = signal<string | undefined>(undefined);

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
  async offer(title: string, text: string, buttons: readonly [string, string] = ['Yes', 'Cancel']): Promise<boolean> {
    const answer = await this.dialogs.open(offerBox, { title, text, icon: 'warning', buttons, passes: true });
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
    this.tell(text, 4000, false);
  }

  /** A notice of what somebody may overlook. It stays for as long as one needs to read it, whatever else is told meanwhile. */
  remind(text: string): void {
    this.tell(text, 5000 + 60 * text.length, true);
  }

  private tell(text: string, time: number, stays: boolean): void {
    const now = performance.now();
    const others = this.told.filter((other) => other.until > now && other.text !== text && (stays || other.stays));
    const own = { text, until: now + time, stays };
    this.told = stays ? [...others, own] : [own, ...others];
    this.noticed.set(this.told.map((one) => one.text).join(' · '));
    clearTimeout(this.expiry);
    this.expiry = setTimeout(() => this.read(), Math.max(...this.told.map(({ until }) => until)) - now);
  }

  /** Takes the notice from the screen. */
  read(): void {
    this.told = [];
    this.noticed.set(undefined);
  }
}
