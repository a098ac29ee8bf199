import { Component, inject } from '@angular/core';
import { FAQDTO } from '../../../core/records/organisation.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { RichText } from '../../../kit/rich-text/rich-text.ts';
import { buildMenu } from '../../../layout/menu/build.ts';
import { menu } from '../../../layout/menu/tree.ts';
import type { ProductChoice } from '../../../shared/dialogs/searches.ts';
import { PickBox } from '../../../shared/pick-box.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** Keeps the questions that customers ask often, with their answers. */
@Component({
  selector: 'app-faq-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class FAQMasterComponent {
  /** Every screen of the menu: a question may be about one that its writer can't open. */
  private readonly screens = buildMenu(menu, {
    admin: true,
    screens: new Set(),
    company: inject(AppService).Company,
    device: 'desktop',
    debug: false,
  }).screens;

  protected readonly screen = new RecordScreen<FAQDTO>({
    make: FAQDTO,
    id: 'FAQID',
    groups: [
      {
        columns: 3,
        fields: [
          {
            path: 'ProductName',
            caption: 'Product ID',
            editor: PickBox,
            kind: 'product',
            commit: (entry, product?: ProductChoice) =>
              Object.assign(entry, { ProductID: product?.ProductID ?? 0, ProductName: product?.ProductName ?? '' }),
          },
          {
            path: 'ScreenID',
            caption: 'Screen ID',
            editor: 'select',
            list: { from: this.screens, id: 'ScreenID', name: 'ScreenName' },
          },
          { path: 'SubCategoryID', caption: 'Sub Category ID' },
          { path: 'Subject', span: 3 },
          { path: 'Description', caption: 'Description', editor: RichText, span: 3 },
        ],
      },
    ],
    rules: [['Subject is required.', 'Subject']],
    fill: (id, { masters }) => masters.FillFAQ(id),
    save: (entry, { masters }) => masters.SaveFAQ(entry),
    remove: ({ FAQID }, { masters }) => masters.DeleteFAQ(FAQID),
    search: inGrid('FAQ'),
  });
}
