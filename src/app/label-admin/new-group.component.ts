/*
 * Creates a label group from a single text field, and emits the new group to the parent. The
 * validity of the field is used the other way round: text that is not added yet is an error, and
 * an empty field is valid. That is how the field holds up the surrounding form, and why both the
 * button and `add` do nothing while the field is valid.
 */
import { Component, inject, input, output, signal } from '@angular/core';
import { finalize } from 'rxjs';

import { failureText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { LabelAdminService } from '../labels/label-admin.service';
import type { LabelGroup } from '../labels/label.model';
import { preset } from '../shared/forms/controls';
import { formParts } from '../shared/forms/form-parts';
import { holdForm } from '../shared/forms/mistakes';
import { emptyOnceAdded } from '../shared/forms/next-entry';

/** Creates a label group. The surrounding form can't be saved while a name was typed but not added. */
@Component({
  selector: 'app-new-group',
  imports: [formParts],
  template: `
    <app-text-field [label]="label()" [control]="name" [hint]="refusal()" (keydown.enter)="add($event)">
      <button
        fieldEnd
        matIconButton
        type="button"
        title="Save Group"
        aria-label="Save Group"
        [disabled]="name.valid || adding()"
        (mousedown)="$event.preventDefault()"
        (click)="add($event)"
      >
        <mat-icon [svgIcon]="icon()" />
      </button>
      <ng-content ngProjectAs="[fieldEnd]" />
    </app-text-field>
  `,
})
export class NewGroupComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(LabelAdminService);

  readonly label = input('New Group');
  readonly icon = input('add');
  readonly added = output<LabelGroup>();

  /**
   * Spaces alone count as empty, so "  " is valid and can't be added as a group.
   */
  readonly name = preset('', ({ value }) => ((value as string).trim() ? { open: 'Add it, or empty the field' } : null));
  readonly adding = signal(false);
  readonly refusal = signal('');

  constructor() {
    holdForm(this.name);
  }

  add(event: Event): void {
    // Keeps the Enter key from submitting the surrounding form.
    event.preventDefault();
    // The Enter key doesn't pass through the disabled button, so the same conditions are checked
    // again here. Otherwise pressing it twice could create the group twice.
    if (this.name.valid || this.adding()) return;
    this.adding.set(true);
    this.refusal.set('');
    // Prepared before the request starts. The function it returns runs in `finalize`, after a
    // success as well as after a failure.
    const empty = emptyOnceAdded(this.name);
    this.#service
      .addLabelGroup({ tagGroupName: this.name.value.trim() })
      .pipe(finalize(() => (this.adding.set(false), empty())))
      .subscribe({
        next: (group) => this.added.emit(group),
        error: (failure: unknown) => {
          // The reason appears as the hint of the field and stays there until the next attempt.
          this.refusal.set(failureText(failure));
          void this.#notices.show('Error');
        },
      });
  }
}
