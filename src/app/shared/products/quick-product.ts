import { Component, inject } from '@angular/core';
import { AppService } from '../../core/session/app-service.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { productFields } from './product-fields.ts';
import { productKind } from './product-kind.ts';
import { newProduct, type ProductMasterFormDTO } from './product-record.ts';
import { productSetup } from './product-setup.ts';
import type { RecordField } from '../record-screen/record-kind.ts';
import { RecordPane } from '../record-screen/record-pane.ts';
import { RecordScreen } from '../record-screen/record-screen.ts';
import type { ProductChoice, ProductFilter } from '../dialogs/searches.ts';

/** Makes a product with no more than it takes to sell it at once. */
@Component({
  selector: 'app-quick-product',
  imports: [Commands, RecordPane],
  template: `
    <app-record-pane [screen]="screen" [pane]="{ groups }" (past)="screen.CmdSave_Click()" />
    <kit-commands [commands]="commands" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 16px;
    }
  `,
})
export class QuickProductDialog {
  private readonly dialog = inject<DialogHandle<ProductFilter, ProductChoice>>(DIALOG);
  private readonly app = inject(AppService);

  protected readonly screen: RecordScreen<ProductMasterFormDTO> = new RecordScreen<ProductMasterFormDTO>({
    ...productKind(this.app),
    screen: 'ProductMaster',
    make: () => newProduct(this.app, this.dialog.data.ProductName),
    saved: ({ ProductDTO: { ProductID, ProductName } }) => this.dialog.proceed({ ProductID, ProductName }),
  });

  protected readonly groups = [{ columns: 5, fields: this.fields() }];
  protected readonly commands: Command[] = [
    { caption: 'Save', icon: 'done', run: () => this.screen.CmdSave_Click() },
    { caption: 'Cancel', icon: 'cancel', run: () => this.dialog.cancel() },
  ];

  private fields(): RecordField<ProductMasterFormDTO>[] {
    const { wants, unitCaption } = productSetup(this.app);
    const fields = productFields(this.app, () => this.screen);
    const called = (name: keyof typeof fields, caption: string) => ({ ...fields[name], caption });
    return [
      called('ProductName', 'Prod. Name'),
      called('AliasName', 'Prod. Code'),
      called('ProductType', 'Prod.Type'),
      called('GroupName', 'Group'),
      // What the company insists on is asked for here too, or nothing could be saved.
      ...(wants('ProductCategoryMandatory') ? [called('CategoryName', 'Category')] : []),
      ...(wants('ProductBrandMandatory') ? [called('BrandName', 'Brand')] : []),
      called('UnitID', unitCaption),
      called('HSNCode', 'HSN'),
      called('GSTClassID', 'GST %'),
      called('MRP', 'MRP'),
      called('CostRate', 'Lndg Cost'),
      called('PurchaseRate', 'Purc.Rate'),
      called('SalesRate', 'Sales Rate'),
    ];
  }
}
