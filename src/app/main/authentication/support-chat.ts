import { afterRenderEffect, Component, ElementRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { type ChatMessage, ChatService } from './chat-service.ts';
import { EntryForm } from './entry-form.ts';
import { EntryPage } from './entry-page.ts';

/** A chat with the support assistant. It needs neither a session nor the server. */
@Component({
  selector: 'app-zorvik-care',
  imports: [EntryPage, EntryForm],
  template: `
    <app-entry-page title="ZorvikCARE Chat Bot">
      <div #log class="log" role="log" aria-label="Messages" tabindex="0">
        @for (message of messages(); track message) {
          <p [class]="message.author">{{ message.content }}</p>
        }
      </div>
      <form appEntryForm (submit)="sendMessage($event, box)">
        <label for="message" [class.count]="messages().length">
          {{ messages().length ? 'Total messages: ' + messages().length : 'Your message' }}
        </label>
        <div class="editor">
          <input #box id="message" autocomplete="off" />
        </div>
        <button class="button next">Send</button>
      </form>
    </app-entry-page>
  `,
  styleUrl: './support-chat.css',
})
export class SupportChatComponent {
  private readonly chat = inject(ChatService);
  private readonly log = viewChild.required<ElementRef<HTMLElement>>('log');
  /** Whose address was opened. Everybody gets the same answers. */
  readonly CustomerCode = inject(ActivatedRoute).snapshot.paramMap.get('CustomerCode');
  protected readonly messages = signal<ChatMessage[]>([]);

  constructor() {
    this.chat.conversation
      .pipe(takeUntilDestroyed())
      .subscribe((arrived) => this.messages.update((messages) => [...messages, ...arrived]));
    afterRenderEffect(() => {
      if (this.messages().length) this.log().nativeElement.scrollTo({ top: 1e6 });
    });
  }

  /** The box is empty at once: the next letter may come before the page is drawn anew. */
  protected sendMessage(event: Event, box: HTMLInputElement): void {
    event.preventDefault();
    const text = box.value;
    box.value = '';
    this.chat.getBotAnswer(text);
  }
}
