import { ApplicationRef, DestroyRef, DOCUMENT, inject, InjectionToken, Service } from '@angular/core';
import { Busy } from './busy.ts';
import { hearKeyless } from './keyless.ts';
import { Scans } from './scans.ts';
import { typeAgain } from './type-again.ts';
import { typeAhead } from './type-ahead.ts';
import { isCode, type Typed, WaitingKeys } from './waiting-keys.ts';

/** What each key does, by the key's name ("F10", "PageDown", "Escape", "Alt+N"). */
export type KeyMap = Record<string, () => unknown>;

/** The keys of one dialog, or of the page beneath all dialogs. */
export class KeyLayer {
  readonly maps: KeyMap[] = [];
  /** Message boxes are heard even while the page is covered: they stand above the cover. */
  readonly aboveCover: boolean;
  /** Closes a question by the way, which nobody has to answer before going on. */
  giveWay?: () => void;
  /** Closes a search that a scanned code answers as well, where the page beneath takes codes. */
  leaveToCode?: () => void;
  /** Closes a message that was to be read before a command is given once more. False where nobody can have read it. */
  isRead?: () => boolean;
  /** Somebody types or scans on over this layer: he does not look at it. */
  isPassedOver = false;
  /** A code that is scanned there is the next article of the page beneath, and what follows upon it is for that one. */
  takesNextCode = false;
  /** What lies beneath stays in use. */
  isBeside = false;
  /** How often a question above this one was closed without a yes. */
  refusals = 0;
  /** Stands for a command of this layer that has not come to its end, with all that it waits for. */
  command?: object;
  /** Ends with the layer. */
  readonly closed: Promise<void>;
  end!: () => void;

  constructor(aboveCover = false) {
    this.aboveCover = aboveCover;
    this.closed = new Promise((resolve) => (this.end = resolve));
  }

  action(key: string): (() => unknown) | undefined {
    return this.maps.findLast((map) => key in map)?.[key];
  }
}

/** The layer in which a component stands; a dialog provides its own. */
export const LAYER = new InjectionToken<KeyLayer>('key layer', { factory: () => inject(Keys).page });

/**
 * The one place that hears command keys. Only the topmost dialog or the page gets them, nothing beneath it, and nobody
 * while the page is covered. Function keys and page keys come before any editor; the others act only when the editor
 * left them alone. Call `useKeys` to take part.
 */
@Service()
export class Keys {
  readonly page = new KeyLayer();
  private readonly layers = [this.page];
  private readonly busy = inject(Busy);
  private readonly document = inject(DOCUMENT);
  private readonly application = inject(ApplicationRef);
  /** What is typed while the screen is not ready. */
  readonly waiting = new WaitingKeys(
    () => this.isCovered(),
    (typed) => this.takeUp(typed),
  );
  /** The command that was given last, until something else is pressed. */
  private given?: string;
  /** What had to wait, while it has its turn. */
  private takenUp?: KeyboardEvent;
  /** Who has heard that command, or the one that led there. */
  private heardBy?: KeyLayer;
  /** Commands that were given again before anybody could see what the first one did. */
  private readonly again = new WeakSet<KeyboardEvent>();
  /** Hears that a command begins, or that the page is left. */
  begins?: () => void;
  /** The command that a box on top kept from the page. Until that is answered, whoever does not look takes it for done. */
  unheard?: string;
  /** Hears each key that nobody takes, because a message came up or stands there. Whoever types blind would lose it unsaid. */
  missed?: (key: string) => void;
  /** Codes from a scanner, which types faster than people do. */
  readonly scans = new Scans(
    (events) => this.waiting.add(...events),
    (code) => this.scanned(code),
  );

  constructor() {
    const window = this.document.defaultView!;
    // A page ends with its window, a test does not: what it left here would hear the keys of the next.
    const listeners = new AbortController();
    const { signal } = listeners;
    inject(DestroyRef).onDestroy(() => {
      listeners.abort();
      this.waiting.close();
    });
    window.addEventListener('keydown', (event) => this.before(event), { capture: true, signal });
    window.addEventListener('keydown', (event) => this.after(event), { signal });
    const keep = (text: string) => this.waiting.addText(text);
    hearKeyless(window, signal, () => this.waiting.areThere, keep);
    const tap = ({ pointerType, target }: PointerEvent) => {
      this.given = undefined;
      this.scans.end();
      // Fingers tap twice without a thought, and whoever clicks into the same row still means it.
      const row = this.document.activeElement?.closest('[role=row]');
      this.waiting.clicked(pointerType === 'mouse' && !row?.contains(target as Node));
    };
    window.addEventListener('pointerdown', tap, { capture: true, signal });
  }

  /** The dialog of a new layer keeps the keys itself until it is there. */
  open(layer: KeyLayer): void {
    this.layers.push(layer);
    this.waiting.endForDialog();
  }

  /** What a command began has come so far by itself: whoever gives it twice means nothing more by that. */
  goesOn(): void {
    this.heardBy = this.layers.at(-1);
  }

  /** `isAgreed` says whether the person wants to go on with what led to the layer. */
  close(layer: KeyLayer, isAgreed = false): void {
    const at = this.layers.indexOf(layer);
    if (at > 0) {
      this.layers.splice(at, 1);
      if (!isAgreed && !layer.isBeside) this.refuse(at - 1);
      layer.end();
      // Whoever opened the dialog goes on with its answer, and may lead the cursor elsewhere, before more keys come.
      setTimeout(this.waiting.hold());
    }
    if (this.layers.length === 1) this.unheard = undefined;
  }

  /** A question above this layer was closed without a yes. What lies beneath a sheet is in use as well, and may have asked. */
  private refuse(at: number): void {
    this.layers[at].refusals++;
    if (this.layers[at].isBeside) this.refuse(at - 1);
  }

  /** The page is left for another one. Commands that still wait there are given up: the next page shows something else. */
  leavePage(): void {
    this.page.refusals++;
    this.begins?.();
  }

  /** Closes the dialog on top as Escape does. False when none is open. */
  closeTop(): boolean {
    const close = this.layers.length > 1 && this.layers.at(-1)!.action('Escape');
    if (close) void this.perform(close);
    return !!close;
  }

  /** What somebody has typed next without waiting for the screen: a key, or a whole code. */
  next(): string | undefined {
    const { first } = this.waiting;
    return first === undefined ? this.scans.begun() : isCode(first) ? first : first.key;
  }

  /** Something came up that the keys typed so far were not meant for. A code still stands for its goods. */
  forget(): void {
    const keys = this.waiting.forget(this.layers.at(-1)!.takesNextCode);
    for (const { key } of keys) this.missed?.(key);
    const command = keys.find((event) => /^F\d/.test(event.key) && !this.isHeard(event));
    if (command) this.unheard = nameOf(command);
    this.goesOn();
  }

  /**
   * The dialog of a layer came up by itself. Until all that it shows is there, nobody can know what he answers: whatever is pressed
   * before is forgotten.
   */
  async forgetUntilShown(layer: KeyLayer): Promise<void> {
    const release = this.waiting.hold();
    do await new Promise((resolve) => setTimeout(resolve, 10));
    while (this.isCovered());
    if (this.layers.at(-1) === layer) this.forget();
    release();
  }

  private isCovered(): boolean {
    return this.busy.covered() && !this.layers.at(-1)!.aboveCover;
  }

  private before(event: KeyboardEvent): void {
    // Shift and its like say nothing by themselves. Scanners press it for each capital letter of a code.
    if (/^(Shift|Control|Alt|AltGraph|Meta)$/.test(event.key)) return;
    const { activeElement } = this.document;
    if (this.scans.takes(event, this.waiting.areThere)) return;
    // What was typed before had its turn only now, and may have led the cursor elsewhere: this key follows it there.
    const isLeft = this.document.activeElement !== activeElement;
    // Held down, Enter runs through many boxes. It presses no button on its way.
    if (event.repeat && event.key === 'Enter' && (event.target as Element).matches('button, a')) {
      event.preventDefault();
      return event.stopImmediatePropagation();
    }
    const commands = /^(F\d+|Page(Up|Down))$/.test(event.key) || event.altKey || event.ctrlKey || event.metaKey;
    // Pages are turned as often as somebody asks.
    const isAgain = event.isTrusted && nameOf(event) === this.given && !/Page/.test(event.key);
    // Keys that had to wait come here once more, when others were pressed after them.
    if (event.isTrusted) this.given = commands ? nameOf(event) : undefined;
    if (!this.waiting.areThere && !isLeft) {
      if (commands) this.run(event, isAgain);
      return;
    }
    if (this.waiting.leave(event.key)) {
      this.forget();
      this.unheard = undefined;
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.repeat) return;
    if (commands && isAgain) this.again.add(event);
    this.waiting.add(event);
  }

  /** A code has its turn among the keys around it: what was pressed before it comes first, what is pressed now is new. */
  private scanned(code: string): void {
    this.given = undefined;
    this.take(code);
  }

  private take(code: string): void {
    if (this.waiting.areThere) return this.waiting.add(code);
    const taker = this.scans.takers.at(-1);
    const { giveWay, leaveToCode } = this.layers.at(-1)!;
    const leave = giveWay ?? (taker && leaveToCode);
    this.layers.at(-1)!.isPassedOver = true;
    if (!leave && taker) {
      // Whoever types a quantity and scans the next article has finished with the quantity.
      commitFocused(this.document);
      // What follows from it may bring all rows anew. The code waits for them, or its goods would go with the old ones.
      if (!this.isCovered()) return void taker(code);
    }
    leave?.();
    // It was read while the screen opened, which turns out to take none.
    if (taker) this.waiting.putBack(code);
    else this.waiting.putBefore(`${code}\n`);
    this.waiting.handOn();
  }

  /** The turn of something that had to wait has come. */
  private takeUp(typed: Typed): void {
    if (isCode(typed)) return this.take(typed);
    if (this.isHeard(typed)) return;
    this.takenUp = typed;
    typeAgain(typed);
    this.takenUp = undefined;
  }

  /** Stands for the command that the page carries out, or for one that somebody has given before the page was ready for it. */
  get command(): object | undefined {
    return this.page.command ?? this.waiting.command;
  }

  /**
   * Whether a command was given again for what has heard it already. Where that has closed since, such as a list of bills,
   * the next one is for what stands beneath it. Questions by the way hear no commands.
   */
  private isHeard(event: KeyboardEvent): boolean {
    return this.again.has(event) && this.heardBy === this.layers.findLast(({ giveWay }) => !giveWay);
  }

  private after(event: KeyboardEvent): void {
    if (event.defaultPrevented) return;
    if (event.target instanceof HTMLButtonElement) this.missed?.(event.key);
    const { target, isTrusted, ctrlKey, altKey, metaKey } = event;
    const isPlain = isTrusted && !ctrlKey && !altKey && !metaKey;
    if (isPlain && target instanceof HTMLSelectElement && typeAhead(target, event)) event.preventDefault();
    else this.run(event);
  }

  private run(event: KeyboardEvent, isAgain = false): void {
    const key = nameOf(event);
    const layer = this.layers.at(-1)!;
    const action = layer.action(key);
    // A dialog without a command for them scrolls by the page keys, unless it gives way to commands.
    const scrolls = /Page/.test(key) && !layer.giveWay;
    if (!action && (scrolls || !this.layers.some((layer) => layer.action(key)))) return;
    // The browser's own action must not run either: F5 would reload the page.
    event.preventDefault();
    event.stopImmediatePropagation();
    if (action) {
      if (event.repeat) return;
      this.heardBy = layer;
      void this.perform(action, layer);
    } else if (!event.repeat && layer.isRead?.()) this.waiting.add(event);
    else if (!layer.giveWay) this.unheard = key;
    else if (!event.repeat && !isAgain) {
      // Whoever goes on has answered a question by the way. The command is meant for what stands beneath it.
      layer.giveWay();
      this.waiting.add(event);
    }
  }

  /** What lies over a layer, and has to be answered before anything else is done there. */
  above(layer: KeyLayer): KeyLayer | undefined {
    // Nothing lies over a dialog that has closed, and nobody may wait there for the page to end.
    if (!this.layers.includes(layer)) return undefined;
    return this.layers.slice(this.layers.indexOf(layer) + 1).find(({ isBeside }) => !isBeside);
  }

  /**
   * Runs a command of a layer, once the focused editor has reported what was typed and all that follows from it is done. The person
   * may be asked something on the way: the command goes on with his answer. If he closes the question, or reads that something
   * is wrong, the command is given up.
   */
  async perform(action: () => unknown, layer = this.layers.at(-1)!): Promise<void> {
    // A second tap, because the question that the first one has led to takes its time. It is no command for what comes afterwards.
    if (layer.command && this.above(layer)) return;
    const isFirst = !layer.command;
    if (isFirst) this.begins?.();
    layer.command ??= this.takenUp ?? {};
    try {
      await this.carryOut(action, layer);
    } finally {
      if (isFirst) layer.command = undefined;
    }
  }

  private async carryOut(action: () => unknown, layer: KeyLayer): Promise<void> {
    const { refusals } = layer;
    commitFocused(this.document);
    // Commands look at the page for texts that could not be understood.
    this.application.tick();
    // What was typed last may have closed the dialog, as a code does that is found.
    if (!this.layers.includes(layer)) return;
    let release = this.waiting.hold();
    if (!this.isCovered() && !this.above(layer)) {
      // A command may have something to await before it covers the page or opens its question: only then is the next key's turn.
      setTimeout(release);
      return void (await action());
    }
    for (;;) {
      while (this.isCovered()) await new Promise((resolve) => setTimeout(resolve, 10));
      const question = this.above(layer);
      if (!question) break;
      // What is typed now is for the question.
      release();
      await question.closed;
      release = this.waiting.hold();
      // Whoever has asked goes on first, and may have more to do.
      await new Promise((resolve) => setTimeout(resolve));
    }
    const isGivenUp = !this.layers.includes(layer) || layer.refusals !== refusals;
    // Whoever gives the same command once more means nothing else by that.
    if (!isGivenUp) this.heardBy = layer;
    let work: unknown;
    try {
      work = isGivenUp ? undefined : action();
    } finally {
      release();
    }
    await work;
  }
}

/** The name of a key together with those that are held down, as key maps have it. */
const nameOf = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): string =>
  `${ctrlKey || metaKey ? 'Ctrl+' : ''}${altKey ? 'Alt+' : ''}${key}`;

/** Registers keys for as long as the calling component lives. Call it where `inject` may be called. */
export function useKeys(map: KeyMap): void {
  const layer = inject(LAYER);
  inject(Keys);
  layer.maps.push(map);
  inject(DestroyRef).onDestroy(() => layer.maps.splice(layer.maps.indexOf(map), 1));
}

/** Hands over what a scanner reads, wherever the cursor is, for as long as the calling component lives. */
export function useScans(take: (code: string) => unknown): void {
  const { takers } = inject(Keys).scans;
  takers.push(take);
  inject(DestroyRef).onDestroy(() => takers.splice(takers.indexOf(take), 1));
}

/** Makes the focused editor report what was typed into it, as leaving it would. Editors report a text only once. */
export function commitFocused(document: Document): void {
  const editor = document.activeElement;
  // A check box or list has said everything with its choice. What it shows while the page is late may belong to the last record.
  if (editor?.matches('input:not([type=checkbox]), textarea'))
    editor.dispatchEvent(new Event('change', { bubbles: true }));
}
