import add from '@material-design-icons/svg/filled/add.svg';
import cancel from '@material-design-icons/svg/filled/cancel.svg';
import deleteIcon from '@material-design-icons/svg/filled/delete.svg';
import edit from '@material-design-icons/svg/filled/edit.svg';
import list from '@material-design-icons/svg/filled/list.svg';
import options from '@material-design-icons/svg/filled/more_vert.svg';
import payments from '@material-design-icons/svg/filled/payments.svg';
import print from '@material-design-icons/svg/filled/print.svg';
import receipt from '@material-design-icons/svg/filled/receipt.svg';
import save from '@material-design-icons/svg/filled/save.svg';
import next from '@material-design-icons/svg/filled/skip_next.svg';
import previous from '@material-design-icons/svg/filled/skip_previous.svg';
import undo from '@material-design-icons/svg/filled/undo.svg';
import { ApplicationRef, Component, ElementRef, inject, viewChild } from '@angular/core';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { isOn } from '../../../kit/data.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { editable, enterEditor, Form } from '../../../kit/form/form.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { addIcons } from '../../../kit/icon.ts';
import { useKeys } from '../../../kit/keys.ts';
import { amountText, readNumber } from '../../../kit/numbers.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { stopBeside } from '../../../kit/type-again.ts';
import { productSearch } from '../../../shared/dialogs/searches.ts';
import { HeadTitleComponent } from '../../../shared/head-title.ts';
import '../../../shared/pick-box.ts';
import { totalFields, voucherHeader, voucherParty } from './header-fields.ts';
import { itemColumns } from './item-columns.ts';
import { optionsMenu } from './options-menu.ts';
import { showsOtherDetails, startNew, useVoucher, voucherCommands } from './voucher-shell.ts';

addIcons({ add, cancel, delete: deleteIcon, edit, list, options, payments, print, receipt, save });
addIcons({ next, previous, undo });

/** The desktop's entry screen for trading and stock documents; the route tells which kind. */
@Component({
  selector: 'app-voucher',
  imports: [HeadTitleComponent, Form, EntryGrid, Commands],
  templateUrl: './voucher.html',
  styleUrl: './voucher.css',
  host: { class: 'fits', '(window:beforeunload)': 'VForm.isUnsaved() && $event.preventDefault()' },
})
export class VoucherComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly application = inject(ApplicationRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly grid = viewChild.required<EntryGrid>('items');
  protected readonly VForm = useVoucher({
    counter: { 'Sale Challan': '/vouchers/POSSaleChallan', 'Location Outward': '/vouchers/POSLocationOutward' },
    beginYear: ['Opening Stock'],
    items: true,
  });

  protected readonly header = voucherHeader;
  protected readonly party = voucherParty;
  protected readonly totals = totalFields;
  protected readonly amountText = amountText;
  protected readonly isOn = isOn;
  protected readonly columns = itemColumns(this.VForm, (row, typed) => this.ShowProductSearchPopup(row, typed));
  protected readonly commands = voucherCommands(this.VForm, {
    caption: 'Voucher Options',
    icon: 'options',
    shown: () => !this.VForm.app.IsAccountLogin,
    menu: optionsMenu(this.VForm),
  });
  protected readonly expenses: Column[] = [
    { field: 'AddLess', caption: '+/-', width: 35, align: 'center' },
    { field: 'OtherCharges', caption: 'Expenses' },
    {
      field: 'Amount',
      kind: 'amount',
      width: 74,
      editable: true,
      changed: () => this.VForm.totals.BillingSummary(),
    },
  ];

  constructor() {
    this.VForm.toFirstEditor = () => this.toFirstEditor();
    this.VForm.toRow = (row) => this.grid().focusCell(row);
    useKeys({
      F4: () => isOn(this.VForm.VVDTO.CmdNewVisible) && startNew(this.VForm),
      F8: () => showsOtherDetails(this.VForm) && this.VForm.popups.ShowOtherDetails(),
    });
  }

  protected readonly rowState = (row: BDDTO) => this.VForm.rows.stateOf(row);
  protected readonly more = () => this.VForm.rows.CheckAndAddRow();
  protected readonly isBlank = (row: BDDTO) => this.VForm.rows.isEmpty(row);

  /** A voucher starts with the number on the supplier's bill, its party or places; one without them with a product. */
  private toFirstEditor(): void {
    this.application.tick();
    const find = (selector: string) => this.element.querySelector<HTMLElement>(selector);
    const editor = find('.header [name$=DocNo]') ?? find(`.party ${editable}`);
    if (editor) editor.focus();
    else this.grid().focusCell();
  }

  /** Enter has reached the end of a panel: the next one follows, and at last the first command. */
  protected goOn(event?: Event): void {
    // Else the same key would press the button that it has reached.
    event?.preventDefault();
    const from = document.activeElement!;
    const next = stopBeside(from.closest('kit-form, kit-entry-grid') ?? from, 'after');
    if (next) enterEditor(next);
  }

  /** The amount holds until the next sum. */
  protected typeAmount(box: HTMLInputElement): void {
    const { TDTO } = this.VForm.VVDTO;
    TDTO.Amount = readNumber(box.value) ?? TDTO.Amount;
    box.value = amountText(TDTO.Amount);
  }

  /** A product enters a row only here. The quantity has the focus before the person can type on. */
  private async ShowProductSearchPopup(row: BDDTO, typed = row.ProductName): Promise<void> {
    const { ProductBrandID } = this.VForm.VVDTO.TDTO;
    const choice = await this.dialogs.open(productSearch, { ...row, ProductBrandID, ProductName: typed });
    if (!choice) return;
    void this.VForm.rows.choose(row, choice);
    this.grid().focusCell(row, 'Qty');
  }
}
