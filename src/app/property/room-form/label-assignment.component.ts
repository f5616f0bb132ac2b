/*
 * Lets the user choose a label, enter a value that suits its type, and hand both to the parent as
 * one entry. The chosen id determines #current, and from it follow the field shown, the button's
 * state and pending. Changes leave through the two outputs; assignedLabels is an input, so the
 * list shown changes when the parent passes a new one. Contacts take a shorter path than the other
 * types: choosing one adds the label without the button.
 */
import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { UsersService } from '../../core/users.service';
import { LabelFieldComponent } from '../../labels/label-field.component';
import { holdsValue } from '../../labels/label-values';
import { type Label, type LabelValue, LabelValueType as type } from '../../labels/label.model';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import type { AssignedLabel } from '../../rooms/room.model';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { byText } from '../../shared/lists/by-text';
import { assignedEntry, assignedText } from './assigned-entry';

/**
 * Captions for the value field by label type. A type without an entry here gets the caption
 * "Value".
 */
const valueCaptions: Partial<Record<number, string>> = {
  [type.number]: 'Number',
  [type.list]: 'Label Value',
  [type.buildingList]: 'Label Value',
  [type.date]: 'Date',
  [type.user]: 'User Value',
};

/** Adds labels to a room and removes them. The room's form saves the emitted changes. */
@Component({
  selector: 'label-assignment',
  imports: [CompanySelectComponent, ContactFieldComponent, formParts, LabelFieldComponent],
  template: `
    <div class="field-row">
      <app-select-field
        label="Label"
        none="--"
        optionValue="tagId"
        optionText="tagName"
        [control]="labelname"
        [options]="sorted()"
      />
      @for (field of valueField(); track field.tagId) {
        @switch (field.tagValueTypeId) {
          @case (type.yesNo) {}
          @case (type.contact) {
            <app-contact-field #contact [tag]="field" (contactSelected)="addContact($event, contact)" />
          }
          @case (type.company) {
            <app-company-select
              [tag]="field"
              (companySelected)="value.set({ valuecompany: $event?.companyId, companyname: $event?.companyname })"
            />
          }
          @default {
            <app-label-field [label]="field" [value]="typed()" (changed)="value.set($event)" />
          }
        }
      }
      <button class="beside" matButton="tonal" type="button" [disabled]="!isComplete()" (click)="addLabel()">
        Add Label
      </button>
    </div>
    @if (assignedLabels().length) {
      <h3>Assigned Labels</h3>
      @for (entry of assignedLabels(); track entry.tagId) {
        <div class="entry">
          <strong>{{ entry.tagName }}{{ textOf(entry) ? ': ' : '' }}</strong>
          <span>{{ textOf(entry) }}</span>
          <button
            matButton
            class="warn"
            type="button"
            [attr.aria-label]="'Remove ' + entry.tagName"
            (click)="remove(entry)"
          >
            Remove
          </button>
        </div>
      }
    }
  `,
  styles: `
    h3 {
      margin: 0 0 0.25rem;
      font: var(--mat-sys-title-small);
    }
    .entry {
      display: flex;
      align-items: baseline;
      gap: 0.375rem;
      padding-block: 0.125rem;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    span {
      flex: 1;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    strong {
      font-weight: 500;
    }
  `,
})
export class LabelAssignmentComponent {
  readonly #users = inject(UsersService);

  readonly labels = input.required<Label[]>();
  readonly assignedLabels = input.required<AssignedLabel[]>();
  readonly newLabelAssignmentEmit = output<AssignedLabel>();
  readonly removedLabelAssignmentEmit = output<Pick<LabelValue, 'tagId' | 'customertabletId'>>();

  protected readonly type = type;
  protected readonly textOf = assignedText;
  protected readonly labelname = optional<number>();
  readonly #chosenId = toSignal(this.labelname.valueChanges);
  readonly #current = computed(() => this.labels().find(({ tagId }) => tagId === this.#chosenId()));
  /**
   * Starts again with an empty object when another label is chosen. Otherwise a number typed for
   * one label could be added under the next one.
   */
  protected readonly value = linkedSignal<unknown, Partial<AssignedLabel>>({
    source: this.#chosenId,
    computation: () => ({}),
  });
  protected readonly typed = computed(() => this.value() as LabelValue);

  protected readonly sorted = computed(() => this.labels().toSorted(byText(({ tagName }) => tagName)));
  /** The field for the label's value, in a list with at most one entry. So Angular creates a new field for each label. */
  protected readonly valueField = computed(() => {
    const label = this.#current();
    // The copy carries the caption in place of the label's name, so a label of type number appears
    // as "Number". addLabel uses #current instead, which still has the real name.
    return label ? [{ ...label, tagName: valueCaptions[label.tagValueTypeId] ?? 'Value' }] : [];
  });
  protected readonly isComplete = computed(() => {
    const label = this.#current();
    // A yes/no label has no field to fill in, since assigning it is the value itself. It can be
    // added as soon as it is chosen.
    return label && (label.tagValueTypeId === type.yesNo || holdsValue(label, this.value()));
  });
  /** True if the user has chosen a label, but not added it yet. */
  readonly pending = computed(() => Boolean(this.#current()));

  constructor() {
    this.#users.get();
    // A label that is chosen but not added isn't part of the parent's data yet, so this component
    // has to report it as unsaved itself.
    keepUnsaved(this.pending);
  }

  /**
   * Needs a chosen label, which the disabled button and addContact both ensure. The entry has to
   * be emitted before the reset, because the reset clears the chosen id and with it #current and
   * value.
   */
  protected addLabel(): void {
    this.newLabelAssignmentEmit.emit(assignedEntry(this.#current()!, this.value(), this.#users.staff.rows()));
    this.labelname.reset();
  }

  protected addContact(valuecontact: number | null, field: ContactFieldComponent): void {
    if (!valuecontact) return;
    // The request needs the id, but the list shows the name, so the name is taken from the field
    // while the contact is still chosen there. The value must be set before addLabel reads it.
    this.value.set({ valuecontact, contactName: field.chosen()[0]?.text });
    this.addLabel();
  }

  protected remove({ tagId, customertabletId }: AssignedLabel): void {
    this.removedLabelAssignmentEmit.emit({ tagId, customertabletId });
  }
}
