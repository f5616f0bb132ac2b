/*
 * Lets the user choose what an expense or one of its lines belongs to: first the kind, then a
 * stay, room or building. The choices go straight into controls that the caller created with
 * `targetControls`. For a line, the target of the whole expense limits the kinds on offer, narrows
 * the search for a record, and locks a record that the expense already determines.
 */
import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { ReactiveFormsModule, type ValidatorFn } from '@angular/forms';

import { BuildingSelectComponent } from '../../buildings/building-select.component';
import { ModuleId } from '../../labels/label.model';
import { RecordViewService } from '../../record-views/record-view.service';
import { GuestSelectComponent } from '../../records/guest-select.component';
import { RoomSelectComponent } from '../../rooms/room-select.component';
import { controlValue } from '../../shared/fields/field';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { optional } from '../../shared/forms/controls';
import { asKind, type ExpenseTarget, targetIds } from '../expense.model';
import { ExpenseService } from '../expense.service';

/** The form controls for an `ExpenseTarget`. Spread them into a form group. */
export const targetControls = (...kindRules: ValidatorFn[]) => ({
  moduleId: optional<number>(...kindRules),
  customerguestinstanceId: optional<number>(),
  customerTabletid: optional<number>(),
  tagvalueId: optional<number>(),
});

/** Chooses the kind of record, and then a record of that kind. */
@Component({
  selector: 'app-expense-target',
  imports: [
    BuildingSelectComponent,
    GuestSelectComponent,
    ReactiveFormsModule,
    RoomSelectComponent,
    SelectFieldComponent,
  ],
  host: { class: 'field-row' },
  template: `
    @let c = controls();
    @let own = within();
    <app-select-field
      class="short"
      optionValue="journalEntryForId"
      optionText="entryFor"
      [label]="label()"
      [none]="none()"
      [control]="c.moduleId"
      [options]="kinds"
      [available]="checkAvailableJournalRecordType()"
      (chosen)="resetRelatedRecord()"
    />
    @switch (kind()) {
      @case (Kind.stay) {
        <app-guest-select
          class="long"
          placeholder="Reservation"
          [formControl]="c.customerguestinstanceId"
          [customerTabletId]="own.customerTabletid"
          [buildingId]="own.tagvalueId"
          [readonly]="readonly() || !!own.customerguestinstanceId"
        />
      }
      @case (Kind.room) {
        <app-room-select
          [formControl]="c.customerTabletid"
          [buildingId]="own.tagvalueId"
          [readonly]="readonly() || !!own.customerTabletid"
        />
      }
      @case (Kind.building) {
        <app-building-select [formControl]="c.tagvalueId" [readonly]="readonly() || !!own.tagvalueId" />
      }
    }
  `,
  styles: `
    /* On a phone, the record's name would be cut if it stood beside the kind. */
    @media (width <= 30em) {
      :host > :not(.short) {
        flex-basis: 100%;
      }
    }
  `,
})
export class ExpenseTargetComponent {
  readonly label = input.required<string>();
  /**
   * These controls are part of the caller's form group, so nothing has to be emitted when the user
   * chooses a record.
   */
  readonly controls = input.required<ReturnType<typeof targetControls>>();
  /** The text of the option with which the user chooses no kind of record. */
  readonly none = input('');
  readonly readonly = input(false, { transform: booleanAttribute });
  /** For the target of a line: the target of the whole expense. The line can only belong to that record or to one inside it. */
  readonly expense = input<ExpenseTarget>();

  protected readonly Kind = ModuleId;
  protected readonly kinds = inject(ExpenseService).choices('journalEntryFor');
  readonly #views = inject(RecordViewService);
  /**
   * For the whole expense there is no outer target. The empty object then leaves all ids
   * undefined, so the record fields are neither narrowed nor locked by one.
   */
  protected readonly within = computed(() => this.expense() ?? {});
  /**
   * Decides which record field the template shows. It is derived from `controls`, so it also
   * follows when the caller passes other controls.
   */
  protected readonly kind = controlValue(computed(() => this.controls().moduleId));

  /**
   * Returns a function that the select field calls for its options. A new one is created when
   * `expense` changes, so the options are checked again.
   */
  protected readonly checkAvailableJournalRecordType = computed(() => {
    const expense = this.expense();
    return ({ moduleId }: { moduleId: number }): boolean => {
      // Users who are limited to a company can only enter expenses for its stays.
      if (!this.#views.seesWholeHouse) return moduleId === ModuleId.stay;
      // A line can't be for a room if the expense belongs to a stay.
      if (expense && moduleId === ModuleId.room) return !expense.customerguestinstanceId;
      // A line can be for a building only if the expense names one. With an expense for `{
      // customerTabletid: 12 }`, a line may be for a stay or a room, but not for a building. The
      // expense itself may have any kind.
      return !expense || moduleId !== ModuleId.building || Boolean(expense.tagvalueId);
    };
  });

  protected resetRelatedRecord(): void {
    const controls = this.controls();
    // Starts from the ids of the surrounding expense and not from the old choice, so a line can
    // take over a record that the expense already determines. For the expense itself, there is no
    // id to take over.
    const target = asKind(this.within(), controls.moduleId.value);
    // Sets the ids of all kinds, including those not chosen. Otherwise the id of the previous
    // record would remain in a control that is no longer shown, and would be sent with the form.
    for (const [, id] of targetIds) controls[id].setValue(target[id]);
  }
}
