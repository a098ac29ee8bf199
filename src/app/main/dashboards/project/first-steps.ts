import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { addressOf } from '../../../core/constants/addresses.ts';
import { Device } from '../../../core/session/device.ts';
import { SalesPricesQuestion } from './sales-prices.ts';

interface Step {
  caption: string;
  /** What holds for everybody. */
  says: string;
  /** What only some trades do there. Nobody reads the lines of others. */
  trades?: readonly (readonly [who: string, says: string])[];
  address: string;
  done?: () => boolean;
}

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
          <app-sales-prices [begins]="true" />
        </li>
      }
      @for (step of steps; track step.address) {
        @if (!step.done?.()) {
          <li>
            <a [routerLink]="step.address">{{ step.caption }}</a>
            <div>
              <p>{{ step.says }}</p>
              @for (trade of step.trades; track $index) {
                <p>
                  <b>{{ trade[0] }}:</b> {{ trade[1] }}
                </p>
              }
            </div>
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
      max-width: 1000px;
      margin: 6px 0 0;
      padding: 0;
      border: solid var(--line);
      border-width: 1px 1px 0;
      background: var(--paper);
      list-style: none;
    }
    li {
      display: grid;
      grid-template-columns: 230px 1fr;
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
    p {
      margin: 0;
      color: var(--ink-2);
      font-size: 13px;
    }
    p b {
      color: var(--ink);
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

  protected readonly steps: readonly Step[] = [
    {
      caption: 'Enter your state and GST number',
      says: 'Taxes depend on the state. Your bills bear the number, if you have one.',
      address: '/settings/companies',
      done: () => this.knowsState(),
    },
    {
      caption: 'Say what your goods need',
      says: 'Sizes, batches, expiry dates or numbers of devices: under Product Master Setup.',
      trades: [
        ['Pharmacy', 'Strips and tablets of one product: "Enable Multiple Unit" under Book Settings.'],
        [
          'Restaurant, salon',
          'Dishes and services without stock: "Enable No Inventory Products" under Product Master Setup.',
        ],
        ['Jeweller', 'Gold by its weight: "Business Vertical" under Book Settings. Its tax of 3 %: under GST Setup.'],
      ],
      address: '/settings/Allsettings',
    },
    {
      caption: 'Enter your goods',
      says: 'Name, unit, tax and price. Groups are made as you type them, further units under Units.',
      trades: [
        [
          'Jeweller',
          'Product Type "METAL", Unit Name "GM", and the price of a gram. Each morning, open the product and change it by "Product Price Update".',
        ],
        ['Office, landlord', 'Services need no entry here: see the last step.'],
      ],
      address: addressOf('ProductMaster', this.phone),
    },
    {
      caption: 'Let others sign in',
      says: 'Each person has a name, a password and a role, such as Cashier. Other roles are made in Settings, Role & Hierarchy.',
      trades: [
        ['Salon', 'Stylists are entered in the menu, under Masters, Sales Person/Agent.'],
        ['Office', 'A role of its own, which gets "GST Outward" under Role Permission.'],
      ],
      address: '/settings/users',
    },
    {
      caption: 'Enter what lies in stock',
      says: 'From then on, purchases and sales count it by themselves.',
      trades: [
        ['Bakery', 'What you bake comes into stock by "Production", in the menu under Inventory.'],
        [
          'Jeweller',
          'Each piece with its weight and its making charge: "MCPerQty" for a gram, "MCPerPC" for the piece.',
        ],
      ],
      address: addressOf('OpeningStock', this.phone),
    },
    {
      caption: 'Bring your balances',
      says: 'If you have kept books before: what each account stands at, customers and suppliers included. What is missing in the end is your own money: "Capital". Groups that are missing, such as Loans, are made under Account Groups.',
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
      trades: [
        [
          'Office, landlord',
          'Services: "GST Outward" in the menu, under Accounts, Vouchers. Telephone and rent: "Payments" there, or "GST Inward" if you claim their GST back. TDS that a customer holds back: a "Journal" there, which debits an account of your own, such as "TDS Receivable" in the group "Duties And Taxes", and credits him.',
        ],
      ],
      address: addressOf('POS', this.phone),
    },
  ];
}
