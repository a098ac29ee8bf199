import { Component, inject } from '@angular/core';
import { isInBatches } from '../../../core/constants/vocabulary.ts';
import { addressOf } from '../../../core/constants/addresses.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { HandOver, SESSION_REPORT_DATA } from '../../../core/session/hand-over.ts';
import { isOn } from '../../../kit/data.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { batchMaster } from '../../../shared/batches/batch-dialog.ts';
import { changeRates } from '../../../shared/products/price-dialog.ts';
import { productKind } from '../../../shared/products/product-kind.ts';
import type { ProductMasterFormDTO } from '../../../shared/products/product-record.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { productGroups, productTabs } from './product-form.ts';

/** Keeps the products with their units, and their rates and details at each location. */
@Component({
  selector: 'app-product-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ProductMasterComponent {
  private readonly app = inject(AppService);
  private readonly dialogs = inject(Dialogs);
  private readonly handOver = inject(HandOver);

  protected readonly screen: RecordScreen<ProductMasterFormDTO> = new RecordScreen<ProductMasterFormDTO>({
    ...productKind(this.app),
    groups: productGroups(this.app, () => this.screen),
    tabs: productTabs(this.app, () => this.screen),
    more: (screen) => [
      {
        caption: 'Product Price Update',
        look: 'plain',
        shown: () => screen.id > 0 && screen.locked,
        run: async () => {
          if (await this.dialogs.open(changeRates, { ProductID: screen.id })) await screen.FillDetails();
        },
      },
      {
        caption: 'Batches',
        look: 'plain',
        shown: () =>
          screen.id > 0 &&
          (isInBatches(screen.DTO.ProductDTO) || isOn(this.app.Company.MaintainBatchwiseForAllProducts)),
        run: () => this.dialogs.open(batchMaster, { ProductID: screen.id }),
      },
      {
        caption: 'Product Options',
        icon: 'drag_indicator',
        shown: () => this.app.DebugMode,
        menu: [
          { caption: 'User Action Log', run: () => screen.router.navigateByUrl(addressOf('UserActionLog')) },
          { caption: 'Stock Register', run: () => this.ShowStock(screen) },
        ],
      },
    ],
    begin: (screen) => screen.FillDetails(parseInt(this.handOver.takeRecord(SESSION_REPORT_DATA)?.ProductIDs, 10)),
  });

  private ShowStock({ DTO, id, messages, device }: RecordScreen<ProductMasterFormDTO>): unknown {
    const { ProductName } = DTO.ProductDTO;
    if (!ProductName) return messages.alert('Product Name required');
    const report = { ProductIDs: id ? String(id) : '', SelectedProductNames: ProductName };
    const address = addressOf('StockRegister', device.isPhone());
    return this.handOver.go(address, SESSION_REPORT_DATA, JSON.stringify(report));
  }
}
