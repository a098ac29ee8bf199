import { Component, inject, input } from '@angular/core';
import { AppService } from '../../core/session/app-service.ts';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Field } from '../../kit/form/field.ts';

/**
 * A layout file of a print format: its name leads to the file, and a new one can be chosen. The field names what the file
 * is for, such as "Print"; the record has the fields `PrintFileName`, `PrintFileURL` and `PrintFileAsBase64`.
 */
@Component({
  selector: 'app-layout-file',
  template: `
    @if (record()[field().path + 'FileName']; as name) {
      @if (address(); as address) {
        <a [href]="address" [download]="name">{{ name }}</a>
      } @else {
        <span>{{ name }}</span>
      }
    }
    @if (!locked()) {
      <button type="button" class="button" [id]="id()" (click)="file.click()">Choose File</button>
      <input #file hidden type="file" accept=".rpt" (change)="take(file)" />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 10px;
      min-height: var(--editor);
    }
  `,
})
export class LayoutFile {
  private readonly app = inject(AppService);
  private readonly messages = inject(Messages);
  readonly field = input.required<Field>();
  readonly record = input.required<Data>();
  readonly locked = input(false);
  readonly id = input('');

  /** Where the stored file can be fetched. The record keeps the server's own path. */
  protected address(): string {
    const path = String(this.record()[`${this.field().path}FileURL`] ?? '');
    return !path || path.startsWith('data:') ? path : this.app.GetDownloadLink(path);
  }

  protected async take(input: HTMLInputElement): Promise<void> {
    const [file] = input.files ?? [];
    input.value = '';
    if (!file) return;
    if (!file.name.endsWith('.rpt')) return this.messages.alert('Choose a file whose name ends in ".rpt".');
    const content = await new Promise<unknown>((resolve, reject) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result);
      reader.onerror = () => reject(reader.error);
      reader.readAsDataURL(file);
    });
    const of = `${this.field().path}File`;
    Object.assign(this.record(), { [`${of}Name`]: file.name, [`${of}AsBase64`]: content, [`${of}URL`]: '' });
  }
}
