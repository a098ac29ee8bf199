import { Component } from '@angular/core';
import { NewsDTO } from '../../../core/records/organisation.ts';
import { thisDay } from '../../../core/this-day.ts';
import { RichText } from '../../../kit/rich-text/rich-text.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** Keeps the news of the service: alerts, notes, links and what each release brings. */
@Component({
  selector: 'app-news-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class NewsMasterComponent {
  protected readonly screen = new RecordScreen<NewsDTO>({
    make: () => ({ ...NewsDTO(), NewsDate: thisDay() }),
    id: 'NewsID',
    groups: [
      {
        columns: 3,
        fields: [
          { path: 'NewsDate', editor: 'date' },
          { path: 'NewsType', editor: 'select', list: ['', 'Alert', 'Info', 'URL', 'Release Notes'] },
          { path: 'NewsExpiryDate', editor: 'date', since: thisDay },
          { path: 'NewsTitle' },
          { path: 'NewsURL', span: 2 },
          { path: 'NewsDescription', caption: 'News Description', editor: RichText, span: 3 },
        ],
      },
    ],
    rules: [
      ['News title is required.', 'NewsTitle'],
      ['News description is required.', 'NewsDescription'],
    ],
    fill: (id, { masters }) => masters.FillNews(id),
    save: (news, { masters }) => masters.SaveNews(news),
    remove: ({ NewsID }, { masters }) => masters.DeleteNews(NewsID),
    search: inGrid('News'),
  });
}
