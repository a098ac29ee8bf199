import { Component, inject } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { MasterService } from '../../../core/calls/master-service.ts';
import { SalesPrices } from '../../../core/constants/vocabulary.ts';
import { Business } from '../../../core/session/business.ts';

/** Asks once for the whole business whether its prices contain the tax. It stands on the home page until somebody has answered. */
@Component({
  selector: 'app-sales-prices',
  template: `
    <span id="sales-prices">
      Do your prices contain the tax? Your answer holds wherever you sell: at the counter, by invoice, order, job card
      or appointment. Until you answer, they do.
    </span>
    <div role="group" aria-labelledby="sales-prices">
      <button type="button" class="button" (click)="answer(prices.WithTax)">Yes, as an MRP does</button>
      <button type="button" class="button" (click)="answer(prices.PlusTax)">No, it is added</button>
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    span {
      color: var(--ink-2);
      font-size: 13px;
    }
    div {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      margin-top: 6px;
    }
  `,
})
export class SalesPricesQuestion {
  private readonly ask = inject(Ask);
  private readonly masters = inject(MasterService);
  private readonly business = inject(Business);
  protected readonly prices = SalesPrices;

  protected async answer(SettingValue: string): Promise<void> {
    const row = { Field: 'SalesPrices', SettingValue, IsChanged: true };
    const call = this.masters.SaveCompanySettingComboValues([row], 'GlobalCompanySettings', '');
    if ((await this.ask(call)) !== undefined) await this.business.renew();
  }
}
