/*
 * Collects what is ordered for the table in the route, lets quantities be changed, and submits all
 * lines in one call. Lines come from the dish picker and are then changed in place inside the
 * current ticket, which also holds the save key and whether an earlier try ended in an error. A
 * change of table ID replaces the ticket as a whole. Remaining lines make both `mayLeave` and the
 * browser's unload prompt hold the person back, so a successful submission empties them before it
 * navigates.
 */
import more from '@material-design-icons/svg/filled/control_point.svg';
import subtract from '@material-design-icons/svg/filled/indeterminate_check_box.svg';
import basket from '@material-design-icons/svg/filled/shopping_basket.svg';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Ask } from '../../../core/ask.ts';
import { saveKey } from '../../../core/calls/save-key.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { addressOf } from '../../../core/constants/addresses.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { RoundValue } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import { addIcons, Icon } from '../../../kit/icon.ts';
import { live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { HoldsWork } from '../../../shared/holds-work.ts';
import { dishPicker } from './dish-picker.ts';
import type { TicketLine } from './ticket-line.ts';
import { welcomeWaiter } from './welcome.ts';

addIcons({ more, basket, subtract });

/** A kitchen ticket: what the guests of one table order now. The kitchen gets it as soon as it is submitted. */
@Component({
  selector: 'app-kot',
  imports: [Commands, Icon],
  templateUrl: './kot.html',
  styleUrl: './kot.css',
  host: { class: 'fits', '(window:beforeunload)': 'lines().length && $event.preventDefault()' },
})
export class KotComponent implements HoldsWork {
  private readonly app = inject(AppService);
  private readonly ask = inject(Ask);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly router = inject(Router);
  private readonly service = inject(VoucherService);
  private readonly address = toSignal(inject(ActivatedRoute).paramMap);

  /**
   * The route gives text, or null for a missing parameter, which becomes 0.
   */
  protected readonly tableID = computed(() => Number(this.address()?.get('tableID')));
  private readonly tables = signal<readonly Data[]>([]);
  /**
   * Stays empty until the tables have come, and where none of them has this ID.
   */
  protected readonly tableName = computed(
    () => this.tables().find(({ TableID }) => Number(TableID) === this.tableID())?.TableNo ?? '',
  );
  /** Another table gets a ticket of its own. Its key tells the server which tries belong together. */
  private readonly ticket = linkedSignal({
    source: this.tableID,
    // The key is made once per ticket, so a repeated submission sends the same one. The methods
    // below change the lines in place and don't set this signal, so the view depends on `live` to
    // follow them.
    computation: () => live({ SaveKey: saveKey(), lines: [] as TicketLine[], isLost: false }),
  });
  protected readonly lines = computed(() => this.ticket().lines);
  /**
   * Two at 40.5 and one at 30 add up to 111 before rounding. An empty ticket starts from 0.
   */
  protected readonly cartTotal = computed(() =>
    RoundValue(
      this.lines().reduce((sum, { Rate, Qty }) => sum + Rate * Qty, 0),
      4,
    ),
  );
  private readonly disableKOT = signal(false);

  protected readonly commands: Command[] = [
    { caption: 'Add Product', look: 'plain', run: () => this.openProductDialog() },
    { caption: 'Submit KOT', look: 'next', disabled: () => this.disableKOT(), run: () => this.checkout() },
  ];

  constructor() {
    // `welcomeWaiter` injects before its first await, so it has to be called here, while the
    // constructor runs.
    void welcomeWaiter().then((tables) => this.tables.set(tables));
  }

  /**
   * True lets the person go. An empty ticket asks nothing; otherwise the reason depends on whether
   * an earlier try may have reached the kitchen.
   */
  async mayLeave(): Promise<boolean> {
    const { lines, isLost } = this.ticket();
    const reason = isLost
      ? 'Nobody knows whether the kitchen has it. Submit it again: nothing is cooked twice.'
      : 'The kitchen does not know yet.';
    return !lines.length || this.messages.confirm('Leave without submitting?', reason);
  }

  protected addItem(line: TicketLine): void {
    line.Qty += 1;
  }

  /**
   * Going from 2 leaves 1, while going down from 1 takes the line off the ticket, so no line stays
   * with a quantity of 0.
   */
  protected subtractOne(line: TicketLine): void {
    if (line.Qty > 1) line.Qty -= 1;
    else this.removeItem(line);
  }

  /**
   * The line must belong to the current ticket: `indexOf` would give -1 for a stranger, and
   * `splice` would then take the last line.
   */
  protected removeItem(line: TicketLine): void {
    const { lines } = this.ticket();
    lines.splice(lines.indexOf(line), 1);
  }

  private async openProductDialog(): Promise<void> {
    // Taken before the dialog opens, so the dishes go to the ticket they were chosen for. A
    // cancelled dialog adds nothing. A dish that is already there gets a second line, as nothing
    // is merged.
    const { lines } = this.ticket();
    lines.push(...((await this.dialogs.open(dishPicker, undefined)) ?? []));
  }

  private async checkout(): Promise<void> {
    // Kept across the wait, so that the answer changes the ticket that was sent, even if another
    // has become current.
    const ticket = this.ticket();
    const { SaveKey, lines } = ticket;
    if (!lines.length) return this.messages.alert('Please add atleast one product');
    // Blocks a second press until the answer has come.
    this.disableKOT.set(true);
    const done = await this.ask(this.service.saveKOT(lines, this.tableID(), SaveKey), {
      stores: true,
      refused: (reason, icon) => {
        // Once set, this stays set: a later refusal with another icon doesn't prove that the
        // earlier try failed.
        ticket.isLost ||= icon === 'error';
        void this.messages.alert(reason, icon, 'Error saving KOT');
      },
    });
    this.disableKOT.set(false);
    // The lines and their key are kept, so the same ticket can be submitted again.
    if (!isOn(done)) return;
    lines.length = 0;
    // Must be set before navigating, because the page of tables reads it once, in its constructor.
    this.app.UserMessage = 'KOT Generated Successfully.';
    await this.router.navigateByUrl(addressOf('Tables'));
  }
}
