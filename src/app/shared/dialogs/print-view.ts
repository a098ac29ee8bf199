import email from '@material-design-icons/svg/filled/email.svg';
import print from '@material-design-icons/svg/filled/print.svg';
import share from '@material-design-icons/svg/filled/share.svg';
import { Component, inject, viewChild } from '@angular/core';
import type { PrintViewDTO } from '../../core/records/voucher-dialogs.ts';
import { links } from '../../core/settings.ts';
import { Device } from '../../core/session/device.ts';
import { DIALOG, type DialogHandle, dialogKind } from '../../kit/dialog/dialog.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { addIcons } from '../../kit/icon.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { PdfView } from '../../kit/pdf/pdf-view.ts';
import { shareFile } from '../share-file.ts';
import type { Printed } from './print-preview.ts';

addIcons({ email, print, share });

const sendEmail = dialogKind<PrintViewDTO, true>({
  title: 'Send Email',
  size: ['100vw', '100vh'],
  load: () => import('./send-email.ts').then((m) => m.SendEmailDialog),
});

/** A document as the server has drawn it: to print, and on phones to share. Whoever has the right can also mail a voucher. */
@Component({
  selector: 'app-print-view',
  imports: [Commands, PdfView],
  template: `
    <kit-pdf-view [src]="DTO.src" (loaded)="CheckForPrint()" (failed)="fail()" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: '../../kit/dialog/column.css',
})
export class PrintViewDialog {
  private readonly dialog = inject<DialogHandle<Printed, true>>(DIALOG);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly view = viewChild.required(PdfView);
  private readonly phone = inject(Device).isPhone();

  protected readonly DTO = this.dialog.data;
  /** It goes to the printer once its pages are drawn, and closes. Whoever asks for that before would get it twice. */
  private readonly printsItself = this.DTO.direct && !this.onAndroid();
  protected readonly commands: Command[] = [
    { caption: 'Print', icon: 'print', key: 'F11', disabled: () => this.printsItself, run: () => this.printpdf() },
    {
      caption: 'Send Email',
      icon: 'email',
      shown: () => !!this.DTO.canEmail,
      run: () => this.dialogs.open(sendEmail, this.DTO),
    },
    { caption: 'Share', icon: 'share', shown: () => this.phone, run: () => this.share() },
  ];

  protected async CheckForPrint(): Promise<void> {
    if (!this.printsItself) return;
    await this.print();
    this.dialog.proceed(true);
  }

  protected async fail(): Promise<void> {
    await this.messages.alert('The document could not be opened.', 'error');
    this.dialog.cancel();
  }

  private async print(): Promise<void> {
    try {
      await this.view().print();
    } catch {
      await this.messages.alert('The document could not be printed.', 'error');
    }
  }

  private onAndroid(): boolean {
    return this.phone && /Android/.test(navigator.userAgent);
  }

  private get address(): string {
    return new URL(this.DTO.src, location.href).href;
  }

  /** Android's browsers can't print a page from within; another viewer can, where one is set. */
  private async printpdf(): Promise<void> {
    if (!this.onAndroid()) return this.print();
    const { documentViewer } = links;
    const address = encodeURIComponent(this.address);
    window.open(documentViewer ? `${documentViewer}?embedded=true&url=${address}` : this.address, '_blank', 'noopener');
  }

  /** The server's name of the file begins with a part that nobody can guess. People get what follows it. */
  private share(): Promise<void> {
    const name = decodeURIComponent(this.address.split('/').at(-1)!).replace(/^[\da-f-]{36}-/, '');
    return shareFile(this.messages, 'The document', this.address, name);
  }
}
