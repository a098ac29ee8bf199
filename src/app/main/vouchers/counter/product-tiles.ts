import { Component, input, signal } from '@angular/core';
import type { Data } from '../../../kit/data.ts';
import { book, bookable } from '../engine/booking.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/**
 * The goods as tiles: those of the group that was touched last. A product is billed once its time is booked, or at once where
 * there is nobody to book.
 */
@Component({
  selector: 'app-product-tiles',
  template: `
    @if (form().ProductGroupList.length) {
      <h2 id="groups">Product Group</h2>
      <ul class="groups" aria-labelledby="groups">
        @for (group of form().ProductGroupList; track group.ComboID) {
          <li>
            <button type="button" [attr.aria-pressed]="group.ComboID === chosen()" (click)="LoadProducts(group)">
              {{ group.ComboName }}
            </button>
          </li>
        }
      </ul>
    }
    @if (chosen()) {
      <h2 id="products">Product List</h2>
      <ul aria-labelledby="products">
        @for (product of ProductList(); track product.ProductID) {
          <li>
            <button type="button" [disabled]="form().isOnlyShown()" (click)="AddProduct(product)">
              {{ product.ProductName }}
            </button>
          </li>
        }
      </ul>
    }
  `,
  styleUrl: './product-tiles.css',
})
export class ProductTiles {
  readonly form = input.required<VoucherFormEngine>();
  protected readonly chosen = signal(0);
  protected readonly ProductList = signal<readonly Data[]>([]);

  protected async LoadProducts({ ComboID }: Data): Promise<void> {
    const { ask, service } = this.form();
    this.chosen.set(ComboID);
    this.ProductList.set([]);
    const products = await ask(service.LoadProductGallery(ComboID), { cover: false, latest: 'gallery' });
    if (products) this.ProductList.set(products);
  }

  protected async AddProduct(product: Data): Promise<void> {
    const form = this.form();
    // Whoever brings something back needs nobody's time.
    if (form.VVDTO.CmbTypeText === 'RETURN' || !bookable(form).length) return form.counter.takeChosen(product);
    const booked = await book(form, product);
    if (booked) await form.rows.GetEmptyRowAndFillDetails(product.ProductID, booked.UserID, booked.time);
  }
}
