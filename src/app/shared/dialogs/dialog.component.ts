import { booleanAttribute, Component, ElementRef, inject, input } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { PendingChanges } from '../../core/pending-changes';
import { keepUnsaved } from '../forms/may-leave';
import { DIALOG_PLACE } from './dialog';
import { injectDialogs } from './dialogs';

const discarding = 'Cancel';

/**
 * The frame of every dialog. Its foot is an `app-save-bar`, or "Cancel" with what is marked `dialogActions` (buttons, after
 * it) and `dialogAside` (at the other end).
 * Once a field in it is changed, only "Cancel" throws that away without a question.
 */
@Component({
  selector: 'app-dialog',
  imports: [MatButton, MatIcon, MatIconButton],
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
    <!-- Last, so that the focus starts in the first field. -->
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
  readonly #pendingChanges = inject(PendingChanges);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly place = inject(DIALOG_PLACE);

  readonly heading = input.required<string | undefined>();
  readonly subheading = input<string>();
  /** Small for one column of fields, large for a whole form, full for tables and editors. All but a question fill a phone. */
  readonly size = input<'question' | 'small' | 'medium' | 'large' | 'full'>('medium');
  /** The caption of the button that closes it without a result; empty for none. */
  readonly cancel = input(discarding);
  /** It only narrows a list: nothing is stored by it, so nothing is lost. */
  readonly filter = input(false, { transform: booleanAttribute });
  /** Only its own buttons close it. */
  readonly locked = input(false, { transform: booleanAttribute });

  constructor() {
    this.place.dismiss = () => void this.dismiss();
    this.place.isFilter = this.filter;
    keepUnsaved(
      () => this.#isChanged(),
      () => this.place.isSent?.() ?? false,
    );
  }

  /** "Close" or "Done" doesn't say that anything is thrown away. */
  protected leave(): void {
    if (this.cancel() === discarding) this.place.close();
    else void this.dismiss();
  }

  protected async dismiss(): Promise<void> {
    if (this.locked()) return;
    if (this.#isChanged() && !(await this.#pendingChanges.settled())) return;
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
