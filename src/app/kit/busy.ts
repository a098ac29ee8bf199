import { computed, Service, signal } from '@angular/core';

/** Counts the work for which the page has to wait. While there is any, the page is covered, keyboard included. */
@Service()
export class Busy {
  private readonly waiting = signal(0);
  /** How much of that only waits for the rest. */
  private patient = 0;
  readonly covered = computed(() => this.waiting() > 0);

  /** Ends with all other work. The page stays covered until then: nobody comes in between who waits for it as well. */
  async others(): Promise<void> {
    this.patient++;
    await this.during(async () => {
      while (this.waiting() > this.patient) await new Promise((resolve) => setTimeout(resolve, 10));
    });
    this.patient--;
  }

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
