import { TestBed } from '@angular/core/testing';
import { Busy } from './busy.ts';
import { Messages } from './dialog/messages.ts';
import { KeyLayer, Keys } from './keys.ts';

/** A busy machine answers late. */
const patience = { timeout: 900_000 };

test.each<[string, (messages: Messages) => Promise<unknown>, button: number, runs: boolean]>([
  ['a question is answered with yes', (messages) => messages.confirm('Is it his?'), 0, true],
  ['a question is answered with no', (messages) => messages.confirm('Is it his?'), 1, false],
  ['somebody has read what changes', (messages) => messages.alert('It is taxed.', 'info'), 0, true],
  ['somebody has read what is wrong', (messages) => messages.alert('It is too much.'), 0, false],
])('a command that has led to a message goes on: %s', async (_, ask, button, runs) => {
  const [keys, messages] = [TestBed.inject(Keys), TestBed.inject(Messages)];
  const editor = document.body.appendChild(document.createElement('input'));
  editor.focus();
  // What was typed is taken over only when the command is given.
  editor.addEventListener('change', () => void ask(messages), { once: true });
  const command = vi.fn();
  const performed = keys.perform(command);
  const buttons = () => document.querySelectorAll<HTMLElement>('kit-message-box footer button');
  await vi.waitFor(() => expect(buttons().length).toBeGreaterThan(0), patience);
  expect(command).not.toHaveBeenCalled();
  buttons()[button].dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  await performed;
  expect(command).toHaveBeenCalledTimes(Number(runs));
  editor.remove();
});

test.each([
  ['somebody has read it', [], 500, 1],
  ['it has come just now', [], 0, 0],
  ['somebody types on over it', ['7'], 500, 0],
])('a message is read before a command that is given once more: %s', async (_, typed, pause, times) => {
  const [keys, messages] = [TestBed.inject(Keys), TestBed.inject(Messages)];
  const command = vi.fn();
  keys.page.maps.push({ F10: command });
  void messages.first('It comes to more now.');
  const button = () => document.querySelector<HTMLElement>('kit-message-box footer button');
  await vi.waitFor(() => expect(document.activeElement).toBe(button()), patience);
  const press = (key: string) => button()!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  await new Promise((resolve) => requestAnimationFrame(resolve));
  for (const key of typed) press(key);
  // A busy machine takes its time even for no pause at all.
  if (pause) await new Promise((resolve) => setTimeout(resolve, pause));
  press('F10');
  if (times) await vi.waitFor(() => expect(command).toHaveBeenCalled(), patience);
  else expect(button()).not.toBeNull();
  expect(command).toHaveBeenCalledTimes(times);
  expect(keys.unheard).toBe(times ? undefined : 'F10');
  keys.closeTop();
});

test('a command hears the text that was typed, and takes nothing from a list: a late page still shows what the last record had', async () => {
  const heard: string[] = [];
  for (const tag of ['input', 'select']) {
    const editor = document.body.appendChild(document.createElement(tag));
    editor.addEventListener('change', () => heard.push(tag));
    editor.focus();
    await TestBed.inject(Keys).perform(() => undefined);
    editor.remove();
  }
  expect(heard).toEqual(['input']);
});

test.each<[string, (keys: Keys, dialog: KeyLayer, sheet: KeyLayer) => void, ofDialog: boolean, runs: boolean]>([
  ['its dialog closes', (keys, dialog) => keys.close(dialog), true, false],
  ['a question over a sheet is refused', (keys, dialog) => keys.close(dialog), false, false],
  ['a question over a sheet is agreed to', (keys, dialog) => keys.close(dialog, true), false, true],
  ['a sheet beside it closes', (keys, dialog, sheet) => (keys.close(dialog, true), keys.close(sheet)), false, true],
  ['its page is left', (keys, dialog) => (keys.close(dialog, true), keys.leavePage()), false, false],
])('a command waits for the page, and %s', async (_, meanwhile, ofDialog, runs) => {
  const keys = TestBed.inject(Keys);
  const [sheet, dialog] = [new KeyLayer(), new KeyLayer()];
  sheet.isBeside = true;
  for (const layer of [sheet, dialog]) keys.open(layer);
  const answer = Promise.withResolvers<void>();
  void TestBed.inject(Busy).during(answer.promise);
  const command = vi.fn();
  const performed = keys.perform(command, ofDialog ? dialog : keys.page);
  meanwhile(keys, dialog, sheet);
  answer.resolve();
  await performed;
  expect(command).toHaveBeenCalledTimes(Number(runs));
});

test('an arrow answers no question that somebody may be reading', async () => {
  const answered = TestBed.inject(Messages).offer('Confirm Print ?', 'Do you want to print?');
  const button = () => document.querySelector<HTMLElement>('kit-message-box footer button');
  await vi.waitFor(() => expect(document.activeElement).toBe(button()), patience);
  button()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
  button()?.click();
  expect(await answered).toBe(true);
});

test('what waits to be typed is not taken along by a click', () => {
  const [here, elsewhere] = [1, 2].map(() => document.body.appendChild(document.createElement('input')));
  here.focus();
  TestBed.inject(Keys).waiting.typeCode('LR-7781');
  elsewhere.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  elsewhere.focus();
  expect(here.value).toBe('LR-7781');
  for (const editor of [here, elsewhere]) editor.remove();
});
