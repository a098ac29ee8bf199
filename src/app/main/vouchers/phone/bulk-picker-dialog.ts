import add from '@material-design-icons/svg/filled/add_circle.svg';
import less from '@material-design-icons/svg/filled/remove_circle.svg';
import { Component, computed, inject, signal } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { MasterService } from '../../../core/calls/master-service.ts';
import { idOf } from '../../../core/constants/screens.ts';
import { ProductTypes } from '../../../core/constants/vocabulary.ts';
import { RptDTO } from '../../../core/records/report.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { addIcons, Icon } from '../../../kit/icon.ts';
import { readNumber } from '../../../kit/numbers.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { optionPages } from '../../../shared/report/option-pages.ts';
import { reportOptions } from '../../../shared/report/options-dialog.ts';

addIcons({ add_circle: add, remove_circle: less });

/** So many products are drawn at first, and as many more at each wish: a phone is slow with thousands. */
const page = 100;

/** Of all that reports can be asked, only what their products are. */
const ofProducts: Data = {
  OptionProduct: true,
  ProductTypesCombo: Object.values(ProductTypes),
  NotOffered: [
    // The list itself has a box for names.
    'SelectedProductNames',
    'SelectedTaxClassNames',
    ...optionPages
      .filter(({ title }) => title !== 'Product')
      .flatMap(({ groups }) => groups.flatMap(({ fields }) => fields.map(({ path }) => path))),
  ],
};

/** Lists all products, each with the quantity that is ordered of it. */
@Component({
  selector: 'app-mbulkproduct',
  imports: [Commands, Icon],
  templateUrl: './bulk-picker-dialog.html',
  styleUrl: './bulk-picker-dialog.css',
})
export class MobileBulkProductDialog {
  private readonly dialog = inject<DialogHandle<{ unit: string; VouID?: number }, Partial<BDDTO>[]>>(DIALOG);
  protected readonly unit = this.dialog.data.unit;
  private readonly ask = inject(Ask);
  private readonly dialogs = inject(Dialogs);
  private readonly masters = inject(MasterService);
  /** Which products are listed. */
  private DTO = RptDTO();
  private readonly products = signal<readonly Data[] | undefined>(undefined);
  /** Every product that was listed so far: a quantity counts, whatever is listed later. */
  private readonly known = new Map<number, Data>();
  /** Quantities by product. They stay when a filter hides their rows. */
  private readonly quantities = signal<ReadonlyMap<number, number>>(new Map());

  protected readonly text = signal('');
  protected readonly group = signal('');
  protected readonly room = signal(page);
  protected readonly loaded = computed(() => !!this.products());
  protected readonly groups = computed(() =>
    [...new Set((this.products() ?? []).map(({ GroupName }) => String(GroupName ?? '')))].filter(Boolean).sort(),
  );
  protected readonly found = computed(() => {
    const part = this.text().trim().toLowerCase();
    const group = this.group();
    return (this.products() ?? []).filter(
      ({ ProductName, AliasName, GroupName }) =>
        (!group || GroupName === group) && `${ProductName}\n${AliasName}`.toLowerCase().includes(part),
    );
  });
  protected readonly shown = computed(() => this.found().slice(0, this.room()));
  private readonly chosen = computed(() => {
    const quantities = this.quantities();
    return [...this.known.values()].filter(({ ProductID }) => quantities.get(ProductID));
  });

  protected readonly commands: Command[] = [
    {
      caption: () => (this.chosen().length ? `Proceed (${this.chosen().length})` : 'Proceed'),
      key: 'F10',
      last: true,
      run: () => this.proceed(),
    },
    { caption: 'Options', run: () => this.choose() },
  ];

  constructor() {
    void this.load();
  }

  private async load(): Promise<void> {
    const { VouID } = this.dialog.data;
    const call = this.masters.getProductListOf(this.DTO, { VouID });
    const products: Data[] | undefined = await this.ask(call, { needed: true });
    // Those that are shown already stay.
    if (!products) return this.loaded() ? undefined : this.dialog.cancel();
    for (const product of products) this.known.set(product.ProductID, product);
    this.products.set(products);
  }

  /** Asks for the kind of products that are wanted, as reports do. */
  private async choose(): Promise<void> {
    const changed = await this.dialogs.open(reportOptions, { DTO: this.DTO, RDTO: ofProducts, ScreenID: idOf('POS') });
    if (!changed) return;
    this.DTO = changed;
    this.room.set(page);
    await this.load();
  }

  /** Customers are not told how much there is, unless the business wants it. */
  protected stockOf({ Stock, UnitName }: Data): string {
    if (Stock === undefined) return UnitName ?? '';
    return `Stock: ${RoundValue(ZeroIfNull(Stock), 2)} ${UnitName ?? ''}`;
  }

  protected qtyOf({ ProductID }: Data): number {
    return this.quantities().get(ProductID) ?? 0;
  }

  protected setQty({ ProductID }: Data, qty: number): void {
    this.quantities.update((before) => new Map(before).set(ProductID, Math.max(0, RoundValue(qty, 4))));
  }

  /** What can't be read as a quantity leaves the one before. */
  protected typed(product: Data, box: HTMLInputElement): void {
    const qty = readNumber(box.value);
    if (qty !== undefined) this.setQty(product, qty);
    box.value = String(this.qtyOf(product) || '');
  }

  protected search(text: string): void {
    this.text.set(text);
    this.room.set(page);
  }

  protected more(): void {
    this.room.update((room) => room + page);
  }

  private proceed(): void {
    // The quantity that is still being typed counts too.
    (document.activeElement as HTMLElement | null)?.blur();
    this.dialog.proceed(
      this.chosen().map((product) => ({
        ProductID: product.ProductID,
        ProductName: product.ProductName,
        Qty: this.qtyOf(product),
      })),
    );
  }
}
