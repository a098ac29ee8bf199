import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { words } from '../../kit/data.ts';

/** The share vouchers have an address each, and nothing to enter. */
@Component({ selector: 'app-share-placeholder', template: '<p>{{ name }} works!</p>' })
export class SharePlaceholderComponent {
  protected readonly name = words(inject(ActivatedRoute).snapshot.url[0].path).toLowerCase().replace(' ', '-');
}
