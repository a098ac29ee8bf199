import { TestBed } from '@angular/core/testing';
import { Messages } from './dialog/messages.ts';
import { Keys } from './keys.ts';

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
  await vi.waitFor(() => expect(buttons().length).toBeGreaterThan(0));
  expect(command).not.toHaveBeenCalled();
  buttons()[button].dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  await performed;
  expect(command).toHaveBeenCalledTimes(Number(runs));
  editor.remove();
});
