import { DOCUMENT, inject, Injectable } from '@angular/core';
import { MatSnackBar, type MatSnackBarRef, type TextOnlySnackBar } from '@angular/material/snack-bar';
import { delay, fromEvent, merge, take, takeUntil } from 'rxjs';

export interface Notice {
  text: string;
  action: string;
  /** In milliseconds; 0 is until it is dismissed, or has been seen. */
  duration: number;
  politeness: 'polite' | 'assertive';
  /** The form or the pressed button that it comes from. What that says next stands in place of its failure. */
  source?: object;
}

const isFailure = ({ politeness }: Notice) => politeness === 'assertive';
/** Like "Try again". */
const hasOwnButton = ({ action }: Notice) => action !== 'OK';

/** A failure stays until it may have been seen: what is said meanwhile stands below it. */
@Injectable({ providedIn: 'root' })
export class ShownNotices {
  readonly #document = inject(DOCUMENT);
  readonly #kit = inject(MatSnackBar);
  /** Whoever looks away for a moment must not miss it: its time runs from the next key or click. */
  readonly #seen = merge(fromEvent(this.#document, 'keydown'), fromEvent(this.#document, 'pointerdown')).pipe(
    take(1),
    delay(5000),
  );
  #failures: Notice[] = [];
  #shown: MatSnackBarRef<TextOnlySnackBar> | undefined;

  /** Nothing where it has to wait: the button of a failure is lost with it. */
  open(notice: Notice): MatSnackBarRef<TextOnlySnackBar> | undefined {
    if (!isFailure(notice) && this.#failures.some(hasOwnButton)) {
      this.#shown!.afterDismissed().subscribe(() => this.open(notice));
      return undefined;
    }
    const { text, action, duration, politeness, source } = notice;
    const others = this.#failures.filter((one) => one.text !== text && !(source && one.source === source));
    this.#failures = isFailure(notice) ? [...others, notice] : others;
    // What it replaces takes no failure along.
    this.#shown = undefined;
    const shown = this.#kit.open([...others, notice].map((one) => one.text).join('\n'), action, {
      duration: others.length ? 0 : duration,
      politeness: others.length ? 'assertive' : politeness,
    });
    this.#shown = shown;
    shown.afterDismissed().subscribe(() => {
      if (this.#shown === shown) this.#failures = [];
    });
    const isToBeSeen = !action || (isFailure(notice) && !hasOwnButton(notice));
    if (others.length || (!duration && isToBeSeen))
      this.#seen.pipe(takeUntil(shown.afterDismissed())).subscribe(() => shown.dismiss());
    // Who works on without a pause doesn't take it along from notice to notice.
    if (isFailure(notice) && !hasOwnButton(notice)) this.#seen.subscribe(() => this.#forget(notice));
    return shown;
  }

  /** It has worked after all. */
  takeBack(failure: Notice): void {
    const isOnly = this.#failures.length === 1 && this.#failures[0] === failure;
    if (isOnly) this.#shown?.dismiss();
    this.#forget(failure);
  }

  clear(): void {
    this.#failures = [];
  }

  #forget(failure: Notice): void {
    this.#failures = this.#failures.filter((one) => one !== failure);
  }
}
