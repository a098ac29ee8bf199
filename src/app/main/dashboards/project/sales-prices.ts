import { Component, inject, input } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { MasterService } from '../../../core/calls/master-service.ts';
import { SalesPrices } from '../../../core/constants/vocabulary.ts';
import { Business } from '../../../core/session/business.ts';

/** Asks once for the whole business whether its prices contain the tax. It stands on the home page until somebody has answered. */
@Component({
  selector: 'app-sales-prices',
  template: `
    <span id="sales-prices">
      Do your prices contain the tax? Your answer holds wherever you sell. Until you answer, they do.
    </span>
    <div role="group" aria-labelledby="sales-prices">
      <button type="button" class="button" (click)="answer('SalesPrices', prices.WithTax)">Yes, as an MRP does</button>
      <button type="button" class="button" (click)="answer('SalesPrices', prices.PlusTax)">No, it is added</button>
      @if (begins()) {
        <button type="button" class="button" (click)="answer('EnableGST', 'No')">We charge no tax</button>
      }
    </div>
    @if (begins()) {
      <span>Without a GST number, or under the composition scheme, you may charge none.</span>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    span {
      display: block;
      color: var(--ink-2);
      font-size: 13px;
    }
    div {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      margin: 6px 0 4px;
    }
  `,
})
export class SalesPricesQuestion {
  /** Whoever has written bills already does not stop charging tax by a click. */
  readonly begins = input(false);
  private readonly ask = inject(Ask);
  private readonly masters = inject(MasterService);
  private readonly business = inject(Business);
  protected readonly prices = SalesPrices;

  protected async answer(Field: 'SalesPrices' | 'EnableGST', SettingValue: string): Promise<void> {
    const row = { Field, SettingValue, IsChanged: true };
    const call = this.masters.SaveCompanySettingComboValues([row], 'GlobalCompanySettings', '');
    if ((await this.ask(call)) !== undefined) await this.business.renew();
  }
}
