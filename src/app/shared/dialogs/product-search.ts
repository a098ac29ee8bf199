import { afterNextRender, Component, inject, signal, viewChild } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { RptDTO } from '../../core/records/report.ts';
import { AppService } from '../../core/session/app-service.ts';
import { Device } from '../../core/session/device.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, isOn } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Column } from '../../kit/grid/column.ts';
import { LAYER } from '../../kit/keys.ts';
import { mayMake, wantsNew } from './create-new.ts';
import type { Find } from './incremental-search.ts';
import { nameColumn, SearchPane } from './search-pane.ts';
import { type ProductChoice, type ProductFilter, quickProduct } from './searches.ts';

/** Finds a product by a part of its name, or lets the person make a new one. */
@Component({
  selector: 'app-product-search',
  imports: [SearchPane],
  template: `
    <app-search-pane
      label="Product Search"
      [columns]="columns"
      [find]="searchFile"
      [(text)]="text"
      (picked)="pick($event)"
      (entered)="enter()"
    />
  `,
  styles: `
    :host {
      display: flex;
      height: 100%;
    }
  `,
})
export class ProductSearchComponent {
  private readonly dialog = inject<DialogHandle<ProductFilter, ProductChoice>>(DIALOG);
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly pane = viewChild.required(SearchPane);
  private readonly filter = {
    ...RptDTO(),
    Description: isOn(this.dialog.data.FromContract) ? 'FromContract' : '',
    ProductBrandIDs: ZeroIfNull(this.dialog.data.ProductBrandID) > 0 ? String(this.dialog.data.ProductBrandID) : '',
    ChargeType: this.dialog.data.ChargeType,
    IncludeInactive: isOn(this.dialog.data.IncludeInactive),
  };

  protected readonly text = signal(this.dialog.data.ProductName ?? '');
  protected readonly columns = columns(inject(AppService), !inject(Device).isPhone());

  constructor() {
    afterNextRender(() => this.pane().begin());
    inject(LAYER).leaveToCode = () => this.dialog.cancel();
  }

  private readonly mayMake = mayMake('ProductMaster');
  /** The product whose code or whole name was typed. */
  private named?: Data;

  protected readonly searchFile: Find = async (SearchValue, refused, first) => {
    const asked = { ...this.filter, SearchValue, FirstHits: first };
    const hits: Data[] | undefined = await this.ask(
      this.masters.getProductListOf(asked, { VouID: this.dialog.data.VouID }),
      {
        cover: false,
        asksAgain: true,
        refused,
      },
    );
    this.named = hits?.find(({ IsExact }) => isOn(IsExact));
    // The product that was named comes with the first ones, wherever it stands among all.
    return hits?.slice(0, first);
  };

  protected pick({ ProductID, ProductName, Stock, IsDivided, BatchID, BatchName }: Data): void {
    const found = { ProductID, ProductName, Stock: String(Stock ?? ''), IsDivided: isOn(IsDivided) };
    this.dialog.proceed({ ...found, ...(BatchID && { BatchID, BatchName }) });
  }

  /** A scanned or typed code chooses its product. Any other text may be the name of a new one, or leads to the first hit. */
  protected async enter(): Promise<void> {
    const name = this.text().trim();
    if (name && this.named) return this.pick(this.named);
    if (!(await this.mayMake)) return this.pane().mark(0);
    if (!(await wantsNew(this.messages, name, await this.pane().found()))) return;
    const made = await this.dialogs.open(quickProduct, { ...this.dialog.data, ProductName: name });
    if (made) this.dialog.proceed(made);
  }
}

/** Costs and rates are for staff, and for those who may see them. */
function columns(app: AppService, wide: boolean): Column[] {
  const { IsAccountLogin, Company, User } = app;
  const seesCosts = app.isAdmin() || (isOn(User.CanViewCostRate) && !IsAccountLogin);
  return [
    nameColumn('ProductName'),
    { field: 'Stock', kind: 'number', shown: isOn(Company.ShowStockBalanceInProductSearchList) },
    { field: 'UnitName', shown: wide },
    { field: 'CostRate', kind: 'amount', shown: wide && seesCosts && !isOn(Company.HideCostRateInProductSearch) },
    { field: 'MRP', kind: 'amount', shown: wide },
    { field: 'SalesRate', kind: 'amount', shown: wide && !IsAccountLogin },
    { field: 'GSTRate', kind: 'number', shown: wide },
  ];
}
