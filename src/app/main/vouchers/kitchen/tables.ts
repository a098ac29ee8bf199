/*
 * Shows the tables of the restaurant as links to their kitchen tickets, with seats and whether
 * they are occupied. The list comes first through `welcomeWaiter`, which also checks the person's
 * rights, and is fetched again when `onNewDay` calls back. On opening, the page also shows the
 * message that a submitted ticket left in `AppService`.
 */
import forward from '@material-design-icons/svg/filled/forward.svg';
import occupied from '@material-design-icons/svg/filled/restaurant.svg';
import free from '@material-design-icons/svg/filled/table_restaurant.svg';
import { Component, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Ask, quietly } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { addressOf } from '../../../core/constants/addresses.ts';
import { onNewDay } from '../../../core/new-day.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import { addIcons, Icon } from '../../../kit/icon.ts';
import { welcomeWaiter } from './welcome.ts';

addIcons({ forward, free, occupied });

/** The tables of a restaurant. Each leads to its next kitchen ticket, whether guests sit there or not. */
@Component({
  selector: 'app-tables',
  imports: [Icon, RouterLink],
  template: `
    <h1><kit-icon name="forward" /> TABLES</h1>
    <nav aria-label="Tables">
      @for (table of tables(); track table.TableID) {
        <a [routerLink]="addressOf(table)" [class.occupied]="isOn(table.IsOccupied)">
          <small
            >{{ table.Seats }}<span class="unseen">{{ table.Seats === 1 ? ' seat' : ' seats' }}</span></small
          >
          <kit-icon [name]="isOn(table.IsOccupied) ? 'occupied' : 'free'" />
          <b>{{ table.TableNo }}</b>
          <span>{{ isOn(table.IsOccupied) ? 'Occupied' : 'Free' }}</span>
        </a>
      }
    </nav>
  `,
  styleUrl: './tables.css',
})
export class TablesComponent {
  private readonly app = inject(AppService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);
  private readonly service = inject(VoucherService);
  protected readonly tables = signal<readonly Data[]>([]);
  /**
   * A template reaches members of its class but not imports, hence this field.
   */
  protected readonly isOn = isOn;

  constructor() {
    void welcomeWaiter().then((tables) => this.tables.set(tables));
    // Nobody has ordered yet.
    onNewDay(async () => {
      const tables = await this.ask(this.service.getTableList(), quietly);
      // If no list comes, the old one stays on screen.
      if (tables) this.tables.set(tables);
      // Tells the caller whether a list came. An empty list counts as one, since an array is
      // truthy.
      return !!tables;
    });
    const message = this.app.UserMessage;
    // Emptied at once, so that the message isn't shown again on the next visit.
    this.app.UserMessage = '';
    if (message) void this.messages.alert(message, 'success');
  }

  /**
   * Inside the body the bare name means the imported function, as a method is reached through
   * `this`; the call is no recursion. For table 7, ':tableID' in the address becomes '7'.
   */
  protected addressOf({ TableID }: Data): string {
    return addressOf('PendingKOTs').replace(':tableID', String(TableID));
  }
}
