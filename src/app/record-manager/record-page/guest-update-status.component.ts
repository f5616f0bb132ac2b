/*
 * Keeps a select in step with the stored status of a record and saves a new choice when the form
 * is submitted. The kind of record, read once at creation, decides which list of statuses is
 * requested and offered. An effect copies the stored status into the control while the control is
 * pristine, and saving resets the control so that this copying resumes. The save button sits
 * inside the select's form field, so its click is stopped there to keep the panel closed, and
 * still submits the form.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatSelectModule } from '@angular/material/select';
import { MatTooltip } from '@angular/material/tooltip';

import { GuestStatusService } from '../../records/guest-status.service';
import { OpenRecordService } from '../../records/open-record.service';

/** Shows and changes the status of the open record. */
@Component({
  selector: 'app-guest-update-status',
  imports: [MatFormFieldModule, MatIcon, MatIconButton, MatSelectModule, MatTooltip, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <form autocomplete="off" [formGroup]="form" (ngSubmit)="updateRecordStatus()">
      <mat-form-field floatLabel="always" hideRequiredMarker>
        <mat-label>Guest Status</mat-label>
        <mat-select placeholder="Select Status" panelWidth="" required formControlName="status">
          @for (option of statuses(); track option.statusflag) {
            <mat-option [value]="option.statusflag">{{ option.statusFlagDesc }}</mat-option>
          }
        </mat-select>
        <button
          matIconButton
          matSuffix
          aria-label="Save status"
          matTooltip="Save status"
          [disabled]="status.invalid"
          (click)="$event.stopPropagation()"
        >
          <mat-icon svgIcon="save" />
        </button>
      </mat-form-field>
    </form>
  `,
  styles: `
    mat-form-field {
      width: 100%;
    }
  `,
})
export class GuestUpdateStatusComponent {
  readonly #openRecord = inject(OpenRecordService);
  readonly #guestStatuses = inject(GuestStatusService);
  /**
   * Read once, so a later save is still made for the record that this component was created with.
   */
  readonly #record = this.#openRecord.record();
  readonly #isContact = this.#record?.kind === 'contact';

  /**
   * `requireSync` makes `toSignal` throw unless the stream emits at once on subscribing. In return
   * the signal is never undefined, and the template can loop over it directly.
   */
  readonly statuses = toSignal(
    this.#isContact ? this.#guestStatuses.contactStatuses : this.#guestStatuses.customerStatuses,
    {
      requireSync: true,
    },
  );
  readonly status = new FormControl<number | null>(null, Validators.required);
  readonly form = new FormGroup({ status: this.status });
  /**
   * A missing status becomes null, the control's own empty value, while a status of 0 is kept.
   */
  readonly #stored = computed(() => this.#openRecord.activeRecord.data.statusFlag ?? null);

  constructor() {
    if (this.#isContact) this.#guestStatuses.getContactStatuses();
    else this.#guestStatuses.getCustomerStatuses();
    // A choice that isn't saved yet outlives a change by somebody else.
    effect(() => {
      // Read before the check on purpose: an effect depends on the signals read in its last run,
      // and `pristine` isn't a signal. If this were read inside the condition, a run with an
      // unsaved choice would drop the dependency.
      const stored = this.#stored();
      if (this.status.pristine) this.status.setValue(stored);
    });
  }

  async updateRecordStatus(): Promise<void> {
    // The service needs the whole status entry, not just its number. An empty choice, or one that
    // isn't in the list, ends here.
    const chosen = this.statuses().find(({ statusflag }) => statusflag === this.status.value);
    if (!chosen) return;
    const saved = await this.#openRecord.updateRecordStatus(chosen, this.#record);
    // `reset` sets the value and also makes the control pristine again. If 3 is stored and 5 was
    // chosen, a successful save leaves 5, and a failed one goes back to the stored 3.
    this.status.reset(saved ? chosen.statusflag : this.#stored());
  }
}
