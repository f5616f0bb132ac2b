/*
 * Lays out the fields of an option without owning any of its values. The parent creates the form
 * and the label draft, passes both in and reads them again when it saves. The choices for status
 * and lease rate type come from lists in shared services. This component doesn't request them;
 * `RecordDealsComponent` does that when the panel is created.
 */
import { Component, inject, input } from '@angular/core';

import { AdditionalFieldsComponent } from '../../../labels/additional-fields.component';
import type { LabelDraft } from '../../../labels/label-draft';
import { DealsService } from '../../../records/deals.service';
import type { Deal } from '../../../records/open-record.model';
import { RoomSelectComponent } from '../../../rooms/room-select.component';
import { RoomsService } from '../../../rooms/rooms.service';
import { formParts } from '../../../shared/forms/form-parts';
import type { OptionForm } from './option-form';

/** The form fields of an option. They are used for stored and for new options. */
@Component({
  selector: 'app-option-fields',
  imports: [AdditionalFieldsComponent, formParts, RoomSelectComponent],
  template: `
    @let fields = form().controls;
    <div class="field-row">
      <app-select-field
        label="Status"
        [control]="fields.dealStatusId"
        [options]="statuses"
        optionValue="dealStatusId"
        optionText="dealStatusName"
      />
      <app-date-field past label="Opened On" [control]="fields.openedDate" />
    </div>
    <div class="field-row">
      <app-room-select filter="options" [formControl]="fields.customerTabletId" />
      <app-date-field coming label="Expiration On" [control]="fields.expirationDate" />
    </div>
    <div class="field-row">
      <app-text-field type="amount" prefix="$" label="Lease Rate" [control]="fields.estimatedSize" />
      <app-select-field
        none="--"
        label="Lease Rate Type"
        [control]="fields.leaseratetypeId"
        [options]="leaseRateTypes"
        optionValue="leaseratetypeId"
        optionText="leaseratetypeName"
      />
      <app-text-field type="amount" prefix="$" label="Option value" [control]="fields.realSize" />
    </div>
    <div class="field-row">
      <app-text-field class="wide" lines="8" label="Reason For Renegotiation" [control]="fields.reasonRenegotiated" />
      <app-text-field class="wide" lines="8" label="Reason Unsuccessful" [control]="fields.reasonUnsuccessful" />
    </div>
    <div class="field-row">
      <app-date-field past label="Booked" [control]="fields.closedDate" />
      <app-text-field class="wide" lines="8" label="Notes" [control]="fields.notes" />
    </div>
    <h3>Fields</h3>
    <app-additional-fields type="option" [draft]="labels()" />
  `,
  styles: `
    :host {
      display: block;
      padding-top: 0.375rem;
    }
    h3 {
      margin: 1.25rem 0 0.75rem;
      font: var(--mat-sys-title-small);

      &:has(+ app-additional-fields:empty) {
        display: none;
      }
    }
  `,
})
export class OptionFieldsComponent {
  /**
   * Expects a form made by `optionForm`. The template names each control itself, so a control
   * added there can't be filled in until it gets a field here.
   */
  readonly form = input.required<OptionForm>();
  /**
   * Changes are collected in this draft, not in `form`, so the parent has to hand it to its editor
   * under `drafts` and add the labels to the request itself.
   */
  readonly labels = input.required<LabelDraft<Deal>>();

  /**
   * This is the list itself and not a copy of its rows, so statuses that arrive after the fields
   * were created can still be offered.
   */
  protected readonly statuses = inject(DealsService).dealStatuses;
  /**
   * The template gives this select a "--" entry, because an option may have no lease rate type.
   */
  protected readonly leaseRateTypes = inject(RoomsService).leaseRateTypes;
}
