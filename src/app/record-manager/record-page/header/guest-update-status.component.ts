import { Component, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { NoticeService } from '../../../core/notices/notice.service';
import { GuestStatusService } from '../../../records/guest-status.service';
import { OpenRecordService } from '../../../records/open-record.service';
import { OwnSaveComponent } from '../../../shared/forms/own-save.component';
import { SavedMeanwhile } from '../../../shared/forms/saved-meanwhile';
import { selectParts } from '../../../shared/forms/select-parts';

/** Shows and changes the status of the open record. */
@Component({
  selector: 'app-guest-update-status',
  imports: [MatIcon, MatIconButton, OwnSaveComponent, ReactiveFormsModule, selectParts],
  template: `
    <mat-form-field floatLabel="always" hideRequiredMarker>
      <mat-label>Guest Status</mat-label>
      <mat-select placeholder="Select Status" panelWidth="" [isComing]="list.loading()" [formControl]="status">
        @for (option of list.rows(); track option.statusflag) {
          <mat-option [value]="option.statusflag">{{ option.statusFlagDesc }}</mat-option>
        }
      </mat-select>
      <span matSuffix class="field-end">
        @if (list.failure()) {
          <button matIconButton type="button" aria-label="Try again" (click)="list.retry(); $event.stopPropagation()">
            <mat-icon svgIcon="refresh" />
          </button>
        }
        <app-own-save
          label="Save status"
          [unsaved]="unsaved()"
          [disabled]="status.invalid"
          (save)="updateRecordStatus()"
        />
      </span>
      @if (list.failure()) {
        <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
      } @else if (unsaved()) {
        <mat-hint><span class="unsaved">Status not saved yet</span></mat-hint>
      }
    </mat-form-field>
  `,
  styles: `
    mat-form-field {
      width: 100%;
    }
  `,
})
export class GuestUpdateStatusComponent {
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #guestStatuses = inject(GuestStatusService);
  readonly #record = this.#openRecord.record();
  readonly #isContact = this.#record?.kind === 'contact';

  readonly list = this.#isContact ? this.#guestStatuses.contactStatusList : this.#guestStatuses.stayStatusList;
  readonly status = new FormControl<number | null>(null, Validators.required);
  readonly #stored = computed(() => this.#openRecord.activeRecord.data.statusFlag ?? null);
  /** What the user knows to be stored; after a save, the page may still show what was stored before. */
  #seen: (number | null)[] = [];
  readonly #events = toSignal(this.status.events);
  readonly unsaved = computed(() => (this.#events(), this.status.dirty && this.status.value !== this.#stored()));

  constructor() {
    if (this.#isContact) this.#guestStatuses.getContactStatuses();
    else this.#guestStatuses.getCustomerStatuses();
    // A choice that isn't saved yet outlives a change by somebody else.
    effect(() => {
      const stored = this.#stored();
      if (this.status.pristine) this.#show(stored);
    });
    effect(() => {
      if (!this.unsaved() && this.status.dirty) this.#show(this.#stored());
    });
  }

  async updateRecordStatus(): Promise<void> {
    if (!this.unsaved()) return void this.#notices.show('Nothing has changed');
    const chosen = this.list.rows().find(({ statusflag }) => statusflag === this.status.value);
    if (!chosen) return;
    const stored = this.#stored();
    if (!this.#seen.includes(stored)) {
      this.#seen = [stored];
      return this.#notices.failed(new SavedMeanwhile('Guest Status'));
    }
    const saved = await this.#openRecord.updateRecordStatus(chosen, this.#record);
    const status = saved ? chosen.statusflag : this.#stored();
    // What was chosen meanwhile waits to be saved.
    if (this.status.value === chosen.statusflag) this.#show(status);
    else this.#seen = [status, this.#stored()];
  }

  #show(status: number | null): void {
    this.#seen = [status, this.#stored()];
    this.status.reset(status);
  }
}
