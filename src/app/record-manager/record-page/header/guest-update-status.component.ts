/*
 * Offers the statuses that fit the open record and saves the chosen one through a shared editor.
 * The record and its kind are read once at creation; the kind picks the list, the request that
 * fills it, and whether a change has to pass the status questions first. The form holds nothing
 * but the status number, so saving looks up the full entry in the loaded list. The editor also
 * feeds the save button, the unsaved hint and the clash display, which is why they all receive or
 * read the same instance.
 */
import { Component, inject } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { EMPTY, from } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { GuestStatusService } from '../../../records/guest-status.service';
import { OpenRecordService } from '../../../records/open-record.service';
import { RetryDirective } from '../../../shared/fields/retry.directive';
import { selectParts } from '../../../shared/fields/select-parts';
import { ClashComponent } from '../../../shared/forms/clash.component';
import { required } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { OwnSaveComponent } from '../../../shared/forms/own-save.component';
import { buttonParts } from '../../../shared/page/button-parts';
import { injectStatusQuestions } from './status-questions';

/** Shows and changes the status of the open record. */
@Component({
  selector: 'app-guest-update-status',
  imports: [buttonParts, ClashComponent, OwnSaveComponent, ReactiveFormsModule, RetryDirective, selectParts],
  template: `
    <mat-form-field floatLabel="always" hideRequiredMarker>
      <mat-label>Guest Status</mat-label>
      <mat-select
        placeholder="Select Status"
        panelWidth=""
        [isComing]="list.loading()"
        [formControl]="form.controls.statusFlag"
      >
        @for (option of list.rows(); track option.statusflag) {
          <mat-option [value]="option.statusflag">{{ option.statusFlagDesc }}</mat-option>
        }
      </mat-select>
      <span matSuffix class="field-end">
        @if (list.failure()) {
          <button
            matIconButton
            type="button"
            aria-label="Try again"
            [appRetry]="list"
            (click)="$event.stopPropagation()"
          >
            <mat-icon svgIcon="refresh" />
          </button>
        }
        <app-own-save label="Save status" [editor]="editor" />
      </span>
      @if (list.failure()) {
        <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
      } @else if (editor.changed()) {
        <mat-hint><span class="unsaved">Status not saved yet</span></mat-hint>
      }
    </mat-form-field>
    <app-clash [editor]="editor" />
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
  /**
   * Fixed at creation, so the questions and the save both concern this record even if another one
   * is opened later.
   */
  readonly #record = this.#openRecord.record();
  readonly #mayChange = injectStatusQuestions();
  readonly #isContact = this.#record?.kind === 'contact';

  /**
   * Must be the list that the constructor's request is for; both follow `#isContact`. The template
   * also reads its loading and failure states and hands it to the retry button.
   */
  readonly list = this.#isContact ? this.#guestStatuses.contactStatusList : this.#guestStatuses.stayStatusList;
  /**
   * The control's name is used again in the captions, in `prepare` and in `save`, so renaming it
   * means changing them all.
   */
  readonly form = new FormGroup({ statusFlag: required<number>() });
  readonly editor = new Editor({
    form: this.form,
    captions: () => ({ statusFlag: 'Guest Status' }),
    shown: this.#openRecord.data,
    // A contact passes at once. For a stay, `#mayChange` gets the record, the stored values and
    // the new status, so it can compare old and new before answering.
    prepare: ({ statusFlag }, stored) => this.#isContact || this.#mayChange(this.#record!, stored!, statusFlag!),
    save: ({ statusFlag }) => {
      // The form has the number alone, while the service takes the whole entry, so it is looked up
      // among the loaded rows.
      const chosen = this.list.rows().find(({ statusflag }) => statusflag === statusFlag);
      // `from` turns the service's promise into the observable that is returned here. If the
      // number isn't among the rows, for instance because the list is empty, `EMPTY` completes
      // without a value and nothing is sent.
      return chosen ? from(this.#openRecord.updateRecordStatus(chosen, this.#record)) : EMPTY;
    },
    // What the update resolves to is itself the notice to show.
    saved: (notice) => void this.#notices.show(notice),
  });

  /**
   * Requests the list that `list` points to; the other kind's statuses aren't asked for.
   */
  constructor() {
    if (this.#isContact) this.#guestStatuses.getContactStatuses();
    else this.#guestStatuses.getCustomerStatuses();
  }
}
