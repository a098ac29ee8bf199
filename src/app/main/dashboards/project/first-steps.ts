import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { addressOf } from '../../../core/constants/addresses.ts';
import { Device } from '../../../core/session/device.ts';
import { SalesPricesQuestion } from './sales-prices.ts';

/** What a business does before its first bill. The page ends there, as everything else is found in the menu. */
@Component({
  selector: 'app-first-steps',
  imports: [RouterLink, SalesPricesQuestion],
  template: `
    <h2>To begin</h2>
    <ol>
      @if (asksPrices()) {
        <li>
          <b>Say what your prices contain</b>
          <app-sales-prices />
        </li>
      }
      @for (step of steps; track step.address) {
        @if (!step.done?.()) {
          <li>
            <a [routerLink]="step.address">{{ step.caption }}</a>
            <span>{{ step.says }}</span>
          </li>
        }
      }
    </ol>
  `,
  styles: `
    :host {
      display: block;
      margin: 10px;
    }
    h2 {
      margin: 0;
      font-size: 15px;
      font-weight: 600;
    }
    ol {
      max-width: 760px;
      margin: 6px 0 0;
      padding: 0;
      border: solid var(--line);
      border-width: 1px 1px 0;
      background: var(--paper);
      list-style: none;
    }
    li {
      display: grid;
      grid-template-columns: 250px 1fr;
      gap: 0 12px;
      align-items: baseline;
      padding: 8px 12px;
      border-bottom: 1px solid var(--line);
    }
    a {
      color: var(--accent);
    }
    b {
      font-weight: 500;
    }
    span {
      color: var(--ink-2);
      font-size: 13px;
    }
    @media (max-width: 599px) {
      li {
        grid-template-columns: 1fr;
      }
    }
    @media (pointer: coarse) {
      a {
        display: flex;
        align-items: center;
        min-height: 44px;
      }
    }
  `,
})
export class FirstSteps {
  readonly knowsState = input.required<boolean>();
  readonly asksPrices = input.required<boolean>();
  private readonly phone = inject(Device).isPhone();

  protected readonly steps: { caption: string; says: string; address: string; done?: () => boolean }[] = [
    {
      caption: 'Enter your state and GST number',
      says: 'Bills need them for their taxes.',
      address: '/settings/companies',
      done: () => this.knowsState(),
    },
    {
      caption: 'Say what your goods need',
      says: 'Sizes, batches, expiry dates, weights or numbers of devices: under Product Master Setup. Goods that are sold by the strip and by the tablet: "Enable Multiple Unit" under Book Settings. Gold that is sold by its weight: "Business Vertical" there. Further rates of tax, such as 3 % for gold: under GST Setup. Dishes and services have no stock: "Enable No Inventory Products" gives them their box.',
      address: '/settings/Allsettings',
    },
    {
      caption: 'Enter your goods',
      says: 'Name, unit, tax and price. Groups are made as you type them. Further units, such as GM, are entered under Units.',
      address: addressOf('ProductMaster', this.phone),
    },
    {
      caption: 'Let others sign in',
      says: 'Each person has a name, a password and a role, such as Cashier.',
      address: '/settings/users',
    },
    {
      caption: 'Enter what lies in stock',
      says: 'From then on, purchases and sales count it by themselves.',
      address: addressOf('OpeningStock', this.phone),
    },
    {
      caption: 'Bring your balances',
      says: 'If you have kept books before: what each account stands at, customers and suppliers included. Groups that are missing, such as Loans, are made under Account Groups.',
      address: addressOf('OpeningBalance', this.phone),
    },
    {
      caption: 'Go on with your numbers',
      says: 'If you have written bills since April, type your next number as "Start No" in the Voucher Settings of each voucher type. Set it back to 1 next April.',
      address: '/settings/vouchertypes',
    },
    {
      caption: 'Write the first bill',
      says: 'At the counter. Invoices for known customers are in the menu, under Sales.',
      address: addressOf('POS', this.phone),
    },
  ];
}
