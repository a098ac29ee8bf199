import { Service } from '@angular/core';
import { Subject } from 'rxjs';

export interface ChatMessage {
  author: 'user' | 'bot';
  content: string;
}

/** Answers a few questions from a table, word for word. */
@Service()
export class ChatService {
  readonly conversation = new Subject<ChatMessage[]>();

  private readonly messageMap = new Map([
    ['Hi', 'Hello'],
    ['Who are you', 'I am ZorvikCARE, the support assistant of Zorvik ERP.'],
    ['I forgot my password', 'Your administrator can give you a new one.'],
  ]);

  getBotAnswer(text: string): void {
    this.conversation.next([{ author: 'user', content: text }]);
    const answer: ChatMessage = { author: 'bot', content: this.getBotMessage(text) };
    setTimeout(() => this.conversation.next([answer]), 1500);
  }

  getBotMessage(question: string): string {
    return this.messageMap.get(question) ?? "I can't understand. Can you please repeat";
  }
}
