import { booleanAttribute, Component, ElementRef, inject, input } from '@angular/core';

import { RunningSaves } from '../../core/requests/running-saves';
import { buttonParts } from '../page/button-parts';
import { DIALOG_PLACE } from './dialog';
import { injectDialogs } from './dialogs';
import { keepUnsaved } from './may-leave';

const discarding = 'Cancel';

/**
 * The frame of every dialog. Its footer is an `app-save-bar`. Without one, the footer has "Cancel", the buttons with the
 * attribute `dialogActions` after it, and the content with `dialogAside` at the other end.
 *
 * If a field has been changed, Escape, "x" and a click beside the dialog ask before the input is lost. "Cancel" doesn't ask.
 */
@Component({
  selector: 'app-dialog',
  imports: [buttonParts],
  host: { '[class]': 'size()' },
  template: `
    @if (heading()) {
      <header>
        <h2 [id]="place.titleId">{{ heading() }}</h2>
        @if (subheading()) {
          <p>{{ subheading() }}</p>
        }
      </header>
    }
    <div class="content" [attr.id]="heading() ? null : place.titleId"><ng-content /></div>
    <ng-content select="app-save-bar" />
    <footer>
      <div class="aside"><ng-content select="[dialogAside]" /></div>
      @if (cancel() && !locked()) {
        <button matButton type="button" (click)="leave()">{{ cancel() }}</button>
      }
      <ng-content select="[dialogActions]" />
    </footer>
    <!-- The last element, so that the first field gets the focus. -->
    @if (size() !== 'question' && !locked()) {
      <button class="close" matIconButton type="button" aria-label="Dismiss dialog" (click)="dismiss()">
        <mat-icon svgIcon="close" />
      </button>
    }
  `,
  styleUrl: './dialog.component.scss',
})
export class DialogComponent {
  readonly #dialogs = injectDialogs();
  readonly #runningSaves = inject(RunningSaves);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly place = inject(DIALOG_PLACE);

  readonly heading = input.required<string | undefined>();
  readonly subheading = input<string>();
  /**
   * Small is for one column of fields, large for a long form, full for tables and editors. On a phone, all but "question" fill
   * the screen.
   */
  readonly size = input<'question' | 'small' | 'medium' | 'large' | 'full'>('medium');
  /** The caption of the button that closes the dialog without a result. If it is empty, there is no such button. */
  readonly cancel = input(discarding);
  /** For a dialog that only filters a list. Nothing in it is stored, so it closes without a question. */
  readonly filter = input(false, { transform: booleanAttribute });
  /** Only the dialog's own buttons close it, not Escape, "x" or a click beside it. */
  readonly locked = input(false, { transform: booleanAttribute });

  constructor() {
    this.place.dismiss = () => void this.dismiss();
    this.place.isFilter = this.filter;
    keepUnsaved(
      () => this.#isChanged(),
      () => this.place.isSent?.() ?? false,
    );
  }

  /** "Cancel" says that the input is lost. Other captions, such as "Close" or "Done", don't, so they ask first. */
  protected leave(): void {
    if (this.cancel() === discarding) this.place.close();
    else void this.dismiss();
  }

  protected async dismiss(): Promise<void> {
    if (this.locked()) return;
    if (this.#isChanged() && !(await this.#runningSaves.settled(this.place.isSent?.()))) return;
    if (!this.#isChanged() || (await this.#dialogs.confirm(discardQuestion))) this.place.close();
  }

  #isChanged(): boolean {
    return !this.filter() && (this.place.isChanged?.() ?? Boolean(this.#host.querySelector('.ng-dirty')));
  }
}

export const discardQuestion = {
  title: 'Close without saving?',
  message: 'What you have entered here is not saved yet.',
  buttons: [
    { label: 'Keep editing', value: false },
    { label: 'Discard', value: true },
  ],
};
