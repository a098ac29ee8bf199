/** What stood in an editor before somebody began to compose a word there. */
interface Composed {
  box: HTMLInputElement | HTMLTextAreaElement;
  value: string;
  start: number | null;
  end: number | null;
  word: string;
}

const isEditor = (target: EventTarget | null): target is Composed['box'] =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/** What an edit without a key would have been with one. */
const written = ({ inputType, data }: InputEvent): string | undefined =>
  inputType === 'insertLineBreak' ? '\n' : inputType.startsWith('insert') ? (data ?? undefined) : undefined;

/**
 * Keyboards on a screen, dictation and scripts that are typed by their sounds write without keys. While keys have to wait, such a
 * text waits with them, and so it comes into the editor for which it was typed.
 */
export function hearKeyless(
  window: Window,
  signal: AbortSignal,
  isWaiting: () => boolean,
  keep: (text: string) => void,
): void {
  let composed: Composed | undefined;
  /** What the key writes that is down, and was heard already. */
  let byKey = '';
  const on = <Name extends keyof WindowEventMap>(name: Name, hear: (event: WindowEventMap[Name]) => void) =>
    window.addEventListener(name, (event) => event.isTrusted && hear(event), { capture: true, signal });

  on('keydown', ({ key }) => (byKey = key === 'Enter' ? '\n' : key));
  on('keyup', () => (byKey = ''));
  on('beforeinput', (event) => {
    const text = written(event);
    // Nobody can keep a word from being composed. It is taken back at its end.
    if (event.isComposing || !event.cancelable || !text || text === byKey || !isWaiting()) return;
    event.preventDefault();
    keep(text);
  });
  on('compositionstart', ({ target }) => {
    if (!isEditor(target) || !isWaiting()) return;
    const { value, selectionStart, selectionEnd } = target;
    composed = { box: target, value, start: selectionStart, end: selectionEnd, word: '' };
  });
  on('compositionupdate', ({ data }) => composed && (composed.word = data));
  on('input', (event) => composed && event.stopImmediatePropagation());
  const end = (event: Event) => {
    if (!composed) return;
    if (event.type === 'compositionend') event.stopImmediatePropagation();
    const { box, value, start, end, word } = composed;
    composed = undefined;
    box.value = value;
    if (start !== null) box.setSelectionRange(start, end);
    if (word) keep(word);
  };
  on('compositionend', end);
  // An editor that leaves the page does not say that its word has ended.
  on('focusout', end);
}
