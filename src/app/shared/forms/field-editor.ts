import { computed, inject } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import type { Subscription } from 'rxjs';

import { Editor } from './editor';

/**
 * The `Editor` of a field that has no "Save" button. It saves when the user leaves the field: `(finished)="editor.leave()"`, or
 * `(change)` for a switch. Put an `app-unsaved-entry` beside the field.
 *
 * After a failed request, the field shows the stored value again. If the value is invalid or a colleague has changed it too, it
 * stays, and `app-unsaved-entry` shows buttons.
 */
export class FieldEditor<F extends FormGroup, T, R, P = unknown> extends Editor<F, T, R, P> {
  readonly #router = inject(Router);
  #isLeft = false;
  #following: Subscription | undefined;

  /** Whether the value is still unsaved, so that the buttons of `app-unsaved-entry` are needed. */
  readonly waits = computed(() => this.changed() && !this.saving() && (this.tried() || this.clashes() !== ''));

  async leave(): Promise<void> {
    if (!this.saving() && (!this.changed() || this.clashes())) return;
    this.#isLeft = true;
    await this.save();
    // An earlier call may still be running.
    if (!this.saving()) this.#isLeft = false;
  }

  protected override markSent(): ReturnType<F['getRawValue']> {
    // Its answer could come after this save, and would be older.
    this.#following?.unsubscribe();
    return super.markSent();
  }

  protected override failed(): void {
    // If the form was emptied for another record during the save, there is no stored value that it could show again.
    if (!this.#isLeft || this.stored() === undefined) return;
    // If the user is leaving the page, keep the changes: the user is asked about them.
    if (!this.#router.currentNavigation()) this.giveUpSent();
    // If only the answer was lost, the server has stored the new value.
    this.#following = this.newest().subscribe({ error: () => undefined });
  }
}

/** Any of these editors, as `app-unsaved-entry` uses it. */
export type AnyFieldEditor = Omit<FieldEditor<FormGroup, unknown, unknown>, 'form' | 'stored'>;
