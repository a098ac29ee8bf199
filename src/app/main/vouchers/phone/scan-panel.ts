import {
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { MasterService } from '../../../core/calls/master-service.ts';
import { saveKey } from '../../../core/calls/save-key.ts';
import { DocDTO } from '../../../core/records/organisation.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { dialogKind } from '../../../kit/dialog/dialog.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import { Icon } from '../../../kit/icon.ts';
import { useScans } from '../../../kit/keys.ts';
import { amountText } from '../../../kit/numbers.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { Camera, stillOf } from './camera.ts';
import { CodeReader, type Format } from './code-reader.ts';

/** A picture that can be uploaded. Its key tells the server which tries belong together. */
interface Picture {
  url: string;
  Remarks: string;
  SaveKey: string;
}

const formatsDialog = dialogKind<readonly Format[], readonly Format[]>({
  title: 'Available formats:',
  size: ['400px'],
  load: () => import('./formats-dialog.ts').then((m) => m.BarcodeFormatsDialog),
});

/** Shows what a scanned or typed code belongs to, and takes photographs of that batch. */
@Component({
  selector: 'app-scan-panel',
  imports: [Commands, Icon],
  templateUrl: './scan-panel.html',
  styleUrl: './scan-panel.css',
})
export class ScanPanel {
  /** The bill beneath the panel, if there is one. A scan changes nothing there. */
  readonly form = input<unknown>();

  private readonly ask = inject(Ask);
  private readonly dialogs = inject(Dialogs);
  private readonly masters = inject(MasterService);
  private readonly messages = inject(Messages);
  private readonly reader = new CodeReader();
  private readonly video = viewChild<ElementRef<HTMLVideoElement>>('video');
  private readonly formatsEnabled = signal<readonly Format[]>(['code_128', 'data_matrix', 'ean_13', 'qr_code']);
  private readonly readerProblem = signal('');
  protected readonly camera = new Camera();
  protected readonly amountText = amountText;

  protected readonly qrResultString = signal('');
  /** The server's answer to the last code, until the next scan begins or a code is refused. */
  protected readonly found = signal<Data | undefined>(undefined);
  protected readonly ImageExists = signal('');
  /** Where the next photograph comes from. */
  protected readonly source = signal<'camera' | 'file' | undefined>(undefined);
  protected readonly picture = signal<Picture | undefined>(undefined);
  protected readonly message = signal('');

  protected readonly isLive = computed(() => !this.found() || (this.source() === 'camera' && !this.picture()));
  protected readonly notice = computed(() => {
    const { problem, stream, torchAvailable } = this.camera;
    return problem() || this.readerProblem() || (stream() && !torchAvailable() ? 'This camera has no torch.' : '');
  });

  protected readonly cameraCommands: Command[] = [
    {
      caption: 'Take Photo',
      shown: () => this.found() && this.camera.stream(),
      disabled: () => !this.camera.shows(),
      run: () => this.triggerSnapshot(),
    },
    {
      caption: () => (this.camera.torchEnabled() ? 'Torch Off' : 'Torch On'),
      look: 'plain',
      shown: () => this.camera.torchAvailable(),
      run: () => this.camera.toggleTorch(),
    },
    {
      caption: 'Formats',
      look: 'plain',
      shown: () => !this.found() && this.camera.stream(),
      run: () => this.openFormatsDialog(),
    },
  ];
  /** Goods without batches have no photographs. */
  private readonly hasNoBatch = () => !ZeroIfNull(this.found()?.Batch.BatchID);
  protected readonly commands: Command[] = [
    { caption: 'Upload', look: 'next', shown: () => this.picture(), run: () => this.uploadImg() },
    { caption: 'Scan Next', look: 'plain', run: () => this.Scanning() },
    { caption: 'Camera', look: 'plain', disabled: this.hasNoBatch, run: () => this.choose('camera') },
    { caption: 'Picture File', look: 'plain', disabled: this.hasNoBatch, run: () => this.choose('file') },
  ];

  constructor() {
    useScans((code) => this.onCodeResult(code));
    effect(() => {
      const live = this.isLive();
      untracked(() => (live ? void this.camera.start() : this.camera.stop()));
    });
    effect((onCleanup) => {
      const video = this.video()?.nativeElement;
      const formats = this.formatsEnabled();
      if (!video || this.found() || !formats.length) return;
      const ending = new AbortController();
      onCleanup(() => ending.abort());
      this.reader
        .read(video, formats, (code) => this.onCodeResult(code), ending.signal)
        .then(
          () => this.readerProblem.set(''),
          () => this.readerProblem.set('Codes cannot be read from the picture now. Type them.'),
        );
    });
    inject(DestroyRef).onDestroy(() => this.camera.stop());
  }

  protected ManualSearch(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    if (this.qrResultString().trim()) void this.onCodeResult(this.qrResultString());
  }

  /** Looks a code up. Whoever waits for it has also read why it was not found. */
  private async onCodeResult(code: string): Promise<void> {
    this.qrResultString.set(code);
    const told: Promise<void>[] = [];
    const reply = await this.ask(this.masters.GetBatchDetailsByBatchName(code.trim()), {
      cover: false,
      latest: 'batch',
      refused: (reason, icon) => {
        // Beside the new code the price of the goods before would be taken for its own.
        this.forget();
        told.push(this.messages.alert(reason, icon));
      },
    });
    await Promise.all(told);
    if (!reply) return;
    // A photograph of the batch before must not end up with this one.
    this.choose(undefined);
    this.ImageExists.set(reply.IsProductUnitExist === 1 ? 'Yes' : 'No');
    this.found.set(reply);
  }

  private forget(): void {
    this.choose(undefined);
    this.found.set(undefined);
  }

  private Scanning(): void {
    this.forget();
    this.qrResultString.set('');
  }

  protected onDeviceSelectChange(device: string): void {
    if (device) return void this.camera.start(device);
    this.camera.stop();
    this.camera.currentDevice.set('');
  }

  private async openFormatsDialog(): Promise<void> {
    const chosen = await this.dialogs.open(formatsDialog, this.formatsEnabled());
    if (chosen) this.formatsEnabled.set(chosen);
  }

  /** Begins a new photograph, or gives up the one in hand. */
  private choose(source: 'camera' | 'file' | undefined): void {
    this.picture.set(undefined);
    this.message.set('');
    this.source.set(source);
  }

  private triggerSnapshot(): void {
    const video = this.video()?.nativeElement;
    if (!video) return;
    const url = stillOf(video);
    this.picture.set({ url, Remarks: url.slice(url.indexOf(',') + 1), SaveKey: saveKey() });
  }

  protected preview(file: File | undefined): void {
    if (!file) return;
    if (!file.type.includes('image')) return this.message.set('Only images are supported.');
    const reader = new FileReader();
    reader.onerror = () => this.message.set('This picture cannot be read.');
    reader.onload = () => {
      const url = String(reader.result);
      this.message.set('');
      this.picture.set({ url, Remarks: url, SaveKey: saveKey() });
    };
    reader.readAsDataURL(file);
  }

  private async uploadImg(): Promise<void> {
    const { BatchID } = this.found()?.Batch ?? {};
    const picture = this.picture();
    if (!ZeroIfNull(BatchID) || !picture) return this.messages.alert('Batch/Barcode not selected.');
    const { Remarks, SaveKey } = picture;
    const document = { ...DocDTO(), DocumentType: 'Batch' as const, IDFieldValue: String(BatchID), Remarks, SaveKey };
    const done = await this.ask(this.masters.SaveDocument(document), { stores: true });
    if (done === undefined) return;
    this.ImageExists.set('Yes');
    this.messages.notice('Document uploaded successfully.');
  }
}
