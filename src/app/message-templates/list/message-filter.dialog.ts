/*
 * Lets the user choose which messages the list asks for. The form starts with the filter that the
 * message service holds, and submitting stores the new values under `messageFilterKey` instead of
 * sending them to the server. The dialog then closes without handing over a result. The list page
 * requests its messages again after that, so the two share nothing but the stored filter.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { store } from '../../core/stored-input/preferences';
import { injectDialog } from '../../shared/dialogs/dialog';
import { type ControlsOf, preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import { CustomerMessageService } from '../customer-message.service';
import { messageFilterKey, type MessageListFilter, noOrYes, statusChoices } from '../template-lists.model';

/** Edits the filter for the list of messages, which is stored on this device. */
@Component({
  selector: 'message-filter',
  imports: [formParts],
  template: `
    <app-dialog filter heading="Filter Messages">
      <form [formGroup]="form" [appForm]="editor">
        <app-load-failure [lists]="[service.metaData]" />
        <app-select-field
          label="Message Type"
          multiple
          optionValue="refCustomerMessageTypeId"
          optionText="Description"
          [control]="form.controls.refCustomerMessageTypeId"
          [options]="service.meta().messageTypes"
        />
        <app-select-field
          label="Manually Selectable"
          multiple
          [control]="form.controls.messageStatus"
          [options]="statusChoices"
        />
        <app-select-field
          label="Departments"
          multiple
          optionValue="refDepartmentid"
          optionText="Description"
          [control]="form.controls.departmentIds"
          [options]="service.meta().departments"
        />
        <app-select-field
          label="Message Channel"
          multiple
          optionValue="refNotificationTypeId"
          optionText="refNotificationTypeDescription"
          [control]="form.controls.refNotificationTypeId"
          [options]="service.meta().notificationTypes"
        />
        <app-select-field
          label="Send Messages to International Mobile Numbers?"
          multiple
          [control]="form.controls.sendInternational"
          [options]="noOrYes"
        />
      </form>
      <app-save-bar label="Get Messages" [editor]="editor">
        <button matButton class="warn" type="button" (click)="form.reset()">Reset Filters</button>
      </app-save-bar>
    </app-dialog>
  `,
})
export class MessageFilterComponent {
  readonly dialog = injectDialog();
  protected readonly service = inject(CustomerMessageService);
  /**
   * A template reaches only members of its class, so the imported choices are repeated here.
   */
  protected readonly statusChoices = statusChoices;
  protected readonly noOrYes = noOrYes;

  /**
   * Each control holds an array, because every select allows several values. `satisfies` checks
   * the controls against the filter type when compiling and still keeps their exact types for the
   * template.
   */
  readonly form = new FormGroup({
    refCustomerMessageTypeId: preset<number[]>([]),
    messageStatus: preset<number[]>([]),
    departmentIds: preset<number[]>([]),
    refNotificationTypeId: preset<number[]>([]),
    sendInternational: preset<number[]>([]),
  } satisfies ControlsOf<MessageListFilter>);
  readonly editor = new Editor({
    form: this.form,
    // The list page writes an empty object under the same key to remove the filter, so both places
    // have to use one key.
    prepare: (values) => store(messageFilterKey, filledIn(values)),
    saved: () => this.dialog.close(),
  });

  constructor() {
    // Three of the selects take their options from this metadata. The other two use fixed choices
    // and work without it.
    this.service.getMetadata();
    // `patchValue` skips controls for which the filter has no entry, so they keep their empty
    // array. `setValue` would throw in that case.
    this.form.patchValue(this.service.filter());
  }
}
