import { DOCUMENT, inject, Injectable } from '@angular/core';
import { MatSnackBar, type MatSnackBarRef, type TextOnlySnackBar } from '@angular/material/snack-bar';
import { delay, fromEvent, merge, take, takeUntil } from 'rxjs';

export interface Notice {
  text: string;
  action: string;
  /** In milliseconds. With 0, the notice stays until the user closes it or has seen it. */
  duration: number;
  politeness: 'polite' | 'assertive';
  /** The form or the clicked button that has caused the notice. Its next notice replaces its last error. */
  source?: object;
}

const isFailure = ({ politeness }: Notice) => politeness === 'assertive';
/** Whether it has a button such as "Try again". */
const hasOwnButton = ({ action }: Notice) => action !== 'OK';

/** Shows the notices. An error stays visible until the user has probably seen it; newer notices are added below it. */
@Injectable({ providedIn: 'root' })
export class ShownNotices {
  readonly #document = inject(DOCUMENT);
  readonly #snackBar = inject(MatSnackBar);
  /** Emits five seconds after the user's next key or click. Before that, the user may be looking away and miss an error. */
  readonly #seen = merge(fromEvent(this.#document, 'keydown'), fromEvent(this.#document, 'pointerdown')).pipe(
    take(1),
    delay(5000),
  );
  #failures: Notice[] = [];
  #shown: MatSnackBarRef<TextOnlySnackBar> | undefined;

  /** Returns undefined if the notice has to wait, because an error with a button (such as "Try again") is shown. */
  open(notice: Notice): MatSnackBarRef<TextOnlySnackBar> | undefined {
    if (!isFailure(notice) && this.#failures.some(hasOwnButton)) {
      this.#shown!.afterDismissed().subscribe(() => this.open(notice));
      return undefined;
    }
    const { text, action, duration, politeness, source } = notice;
    const others = this.#failures.filter((other) => other.text !== text && !(source && other.source === source));
    this.#failures = isFailure(notice) ? [...others, notice] : others;
    // Dismissing the replaced notice must not remove the errors that are shown again here.
    this.#shown = undefined;
    const shown = this.#snackBar.open([...others, notice].map(({ text }) => text).join('\n'), action, {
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
    // Once the user has seen the error, newer notices don't repeat it.
    if (isFailure(notice) && !hasOwnButton(notice)) this.#seen.subscribe(() => this.#forget(notice));
    return shown;
  }

  /** Removes an error, because the action has succeeded in the meantime. */
  takeBack(failure: Notice): void {
    const isOnly = this.#failures.length === 1 && this.#failures[0] === failure;
    if (isOnly) this.#shown?.dismiss();
    this.#forget(failure);
  }

  clear(): void {
    this.#failures = [];
  }

  #forget(failure: Notice): void {
    this.#failures = this.#failures.filter((other) => other !== failure);
  }
}
