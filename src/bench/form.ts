import { Component, inject } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import type { Data } from '../app/kit/data.ts';
import { Messages } from '../app/kit/dialog/messages.ts';
import { Form } from '../app/kit/form/form.ts';
import type { Group } from '../app/kit/form/field.ts';
import { live } from '../app/kit/live.ts';

@Component({
  selector: 'bench-grid',
  imports: [Form],
  template: `
    <h1>Form</h1>
    <kit-form [groups]="groups" [record]="record" />
    <kit-form labels="beside" [groups]="groups" [record]="record" />
    <button type="button" class="button" (click)="ask()">Close</button>
  `,
  styles: `
    :host {
      display: grid;
      gap: 20px;
      width: min(700px, 100vw);
      padding: 10px;
    }
  `,
  host: { role: 'main' },
})
class BenchForm {
  private readonly messages = inject(Messages);
  readonly record: Data = live({ Rate: 5, Amount: 12.5 });
  readonly groups: Group[] = [
    {
      columns: 2,
      fields: [
        {
          path: 'Rate',
          caption: 'Cash Dis.',
          editor: 'amount',
          second: { path: 'Amount', caption: 'Cash Dis. Amount', editor: 'amount', quiet: true },
        },
        { path: 'Type', editor: 'radio', list: ['Receipt', 'Payment'] },
        { path: 'FromTime', editor: 'time' },
        { path: 'Remarks' },
      ],
    },
  ];

  constructor() {
    Object.assign(window, { bench: this });
  }

  protected async ask(): Promise<void> {
    const problem = (code: string) => (code ? undefined : 'The code is required!');
    this.record.Code = await this.messages.ask('Closing Code', 'Enter the code given by the customer', problem);
  }
}

void bootstrapApplication(BenchForm);
