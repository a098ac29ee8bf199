import { computed, Service, signal } from '@angular/core';

/** Counts the work for which the page has to wait. While there is any, the page is covered, keyboard included. */
@Service()
export class Busy {
  private readonly waiting = signal(0);
  readonly covered = computed(() => this.waiting() > 0);

  /** Covers the page until the work has ended, however it ends. */
  async during<T>(work: Promise<T> | (() => Promise<T>)): Promise<T> {
    this.waiting.update((n) => n + 1);
    try {
      return await (typeof work === 'function' ? work() : work);
    } finally {
      this.waiting.update((n) => n - 1);
    }
  }
}
