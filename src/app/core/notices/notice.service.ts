import { DOCUMENT, inject, Injectable, Injector } from '@angular/core';
import type { MatSnackBarRef, TextOnlySnackBar } from '@angular/material/snack-bar';
import { firstValueFrom } from 'rxjs';

import { failureText, withTextBody } from './failure-text';
import type { Notice, ShownNotices } from './shown-notices';

const loadNotices = () => import('./shown-notices');

/** Loads the chunk with the notices early. Otherwise, a lost connection couldn't be reported. */
export const preloadNotices = (): void => void loadNotices().catch(() => undefined);

/** Short notices about what the user has just done. */
@Injectable({ providedIn: 'root' })
export class NoticeService {
  readonly #injector = inject(Injector);
  /** The button that was clicked last. Its next notice replaces its last error. */
  #clicked: Element | undefined;
  #blocked = false;
  /** The notice "Authorization Expired", while it is shown. */
  #expired: { message: string; notice: ReturnType<NoticeService['show']> } | undefined;
  #newest: Promise<MatSnackBarRef<TextOnlySnackBar> | undefined> = Promise.resolve(undefined);

  constructor() {
    const note = ({ target }: Event) => {
      const button = (target as Element).closest('button, a');
      // A click in a question belongs to the button that has opened the question.
      if (button && !button.closest('app-confirm')) this.#clicked = button;
    };
    // In the capture phase, because the button's own listener may show a notice at once.
    inject(DOCUMENT).addEventListener('click', note, { capture: true });
  }

  /**
   * Shows a notice. `duration` is in milliseconds. With 0, it stays until the user closes it, or without an `action` until the
   * user has seen it. Errors are `assertive`: screen readers read them out at once, and other notices don't replace them.
   */
  async show(
    message: string,
    action = 'OK',
    duration = 5000,
    politeness: 'polite' | 'assertive' = 'polite',
  ): Promise<MatSnackBarRef<TextOnlySnackBar> | undefined> {
    return this.#tell({ text: message, action, duration, politeness, source: this.#clicked });
  }

  /** Shows an error that stays until the user has seen it. */
  async showUntilSeen(message: string): Promise<void> {
    await this.show(message, 'OK', 0, 'assertive');
  }

  async #tell(notice: Notice) {
    if (this.#blocked) return undefined;
    // The notices keep their order, although the first one has to wait for its chunk.
    const before = this.#newest.catch(() => undefined);
    return (this.#newest = before.then(() => this.#load()).then((shown) => shown.open(notice)));
  }

  async #load(): Promise<ShownNotices> {
    const { ShownNotices } = await loadNotices();
    return this.#injector.get(ShownNotices);
  }

  /** Shows a remark of the server about something that it has saved. The notice about the save doesn't replace it. */
  remark(text: string): void {
    void this.#tell({ text, action: 'OK', duration: 0, politeness: 'assertive', source: {} });
  }

  /** Resolves when no notice is shown or about to be shown. With `waitsFor`, only those notices count. */
  async quiet(waitsFor = (_notice: MatSnackBarRef<TextOnlySnackBar>) => true): Promise<void> {
    await loadNotices();
    let gone;
    while (gone !== this.#newest) {
      gone = this.#newest;
      const notice = await gone.catch(() => undefined);
      if (notice && waitsFor(notice)) await firstValueFrom(notice.afterDismissed(), { defaultValue: undefined });
    }
  }

  /**
   * Shows the error of an action that has failed. The next notice with the same `source` (by default the clicked element)
   * replaces it. If the action succeeds later without a notice, call the returned function to remove the error.
   */
  failed(failure: unknown, source: object | undefined = this.#clicked): () => void {
    console.error(failure);
    const notice: Notice = { text: '', action: 'OK', duration: 0, politeness: 'assertive', source };
    void withTextBody(failure).then((readable) => this.#tell(Object.assign(notice, { text: failureText(readable) })));
    return () => void this.#load().then((shown) => shown.takeBack(notice));
  }

  /**
   * An observer for a request: `request.subscribe(notices.outcome('Saved'))`. It shows this text (or the reply), or the error.
   */
  outcome(done?: string, action?: string) {
    return {
      next: (reply: unknown) => void this.show(done ?? String(reply), action),
      error: (failure: unknown) => this.failed(failure),
    };
  }

  /** Shows that the session has expired. No other notice is shown until the user has signed in again. */
  showExpired(message = 'Authorization Expired', duration = 15_000): void {
    if (this.#expired?.message === message) return;
    this.#blocked = false;
    void this.#load().then((shown) => shown.clear());
    const expired = { message, notice: this.show(message, 'OK', duration) };
    this.#blocked = true;
    this.#expired = expired;
    void expired.notice.then((notice) =>
      notice?.afterDismissed().subscribe(() => {
        if (this.#expired === expired) this.#expired = undefined;
      }),
    );
  }

  allowAgain(): void {
    this.#blocked = false;
    void this.#expired?.notice.then((notice) => notice?.dismiss());
  }
}
