import { Busy } from './busy.ts';

test('what waits for other work comes before a command that waits for the page', async () => {
  const busy = new Busy();
  const done: string[] = [];
  let end!: () => void;
  void busy.during(new Promise<void>((resolve) => (end = resolve)));
  const customer = async () => {
    await busy.others();
    await busy.during(new Promise((resolve) => setTimeout(resolve, 30)));
    done.push('customer');
  };
  const save = async () => {
    while (busy.covered()) await new Promise((resolve) => setTimeout(resolve));
    done.push('save');
  };
  const both = [customer(), save()];
  end();
  await Promise.all(both);
  expect(done).toEqual(['customer', 'save']);
});
