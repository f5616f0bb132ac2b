/*
 * Feeds the template for a person's name, address, phone numbers and related choices with field
 * lists, labels, options and derived values. The parent passes in the form, the set of fields to
 * show and, for an existing record, the stored data. The form's current values drive the age and,
 * together with the stored verification status, the mark on phone numbers. What appears is decided
 * by the passed set, not by the lists here.
 */
import { Component, computed, inject, input } from '@angular/core';

import { notificationChannels } from '../../core/channels.model';
import { CompanySelectComponent } from '../../companies/company-select.component';
import { today } from '../../shared/dates/days';
import { formParts } from '../../shared/forms/form-parts';
import { MarkComponent } from '../../shared/page/mark.component';
import type { RecordData } from '../open-record.model';
import { verifiedPhone } from '../record.model';
import { RecordTypesService } from '../record-types.service';
import { injectValues } from './form-state';
import type { RecordField, RecordForm } from './record-form';
import { injectRecordLabels } from './record-labels';

interface PersonField {
  /**
   * Must be a control name of the form, because the same key is looked up in `shows`, in the
   * form's values and in the labels.
   */
  name: RecordField;
  width?: 'short' | 'long';
  /** The field that holds whether the phone number has been verified. */
  verification?: 'mobileVerificationStatusId' | 'mobileVerificationStatusId2' | 'mobileVerificationStatusId3';
}

export const addressFields: PersonField[] = [
  { name: 'address1_home', width: 'long' },
  { name: 'city_home' },
  { name: 'state_home', width: 'short' },
  { name: 'postal_home', width: 'short' },
  { name: 'country_home' },
];

/** The part of a record's form that describes the person. */
@Component({
  selector: 'app-person-fields',
  imports: [CompanySelectComponent, formParts, MarkComponent],
  templateUrl: './person-fields.component.html',
  styles: `
    /* On wide screens, the fields of the name fit into one row. */
    @media (width > 48.125em) {
      .names > * {
        flex-basis: 7rem;
      }

      .names > .short {
        flex-basis: 4.5rem;
      }
    }

    /* Leaves room for the age beside the date of birth, and for the "unverified" mark beside a phone number. */
    .field-row > :is(app-date-field, .unverified) {
      min-width: min(11.75rem, 100%);
    }

    .unverified {
      --mat-form-field-outlined-input-text-color: var(--mat-sys-error);

      app-mark {
        color: var(--mat-sys-error);
      }
    }
  `,
})
export class PersonFieldsComponent {
  readonly form = input.required<RecordForm>();
  readonly shows = input.required<ReadonlySet<RecordField>>();
  /** The stored record. Undefined for a new one. */
  readonly record = input<RecordData>();

  readonly labels = injectRecordLabels();
  readonly contactTypes = inject(RecordTypesService).contactTypeList;

  /**
   * Takes the input signal itself, not its value, since a required input can't be read while the
   * fields are being initialized. `form` must therefore be declared above this line.
   */
  readonly #values = injectValues(this.form);
  /** The age in whole years. Empty without a date of birth. */
  readonly age = computed(() => {
    const born = this.#values().dateOfBirth;
    // Rounds down, so the age rises on the birthday and not before: someone born on 2000-06-15 is
    // 25.99 years old on 2026-06-14 and gets "Age 25".
    return born ? `Age ${Math.floor(today().diff(born, 'years').years)}` : '';
  });

  readonly names: PersonField[] = [
    { name: 'firstName' },
    { name: 'middleName' },
    { name: 'lastName' },
    { name: 'guestTitle', width: 'short' },
  ];
  readonly address = addressFields;
  readonly phones: PersonField[] = [
    { name: 'MobilePhone', verification: 'mobileVerificationStatusId' },
    { name: 'mobilePhone2', verification: 'mobileVerificationStatusId2' },
    { name: 'mobilePhone3', verification: 'mobileVerificationStatusId3' },
  ];
  /** A person can prefer only one of the first seven channels. The others try several channels in turn. */
  readonly channels = notificationChannels
    .slice(0, 7)
    .map((channel, index) => ({ value: index + 1, text: channel.refNotificationTypeDescription }));
  /**
   * The values are numbers because the form's `activeStatus` control holds a number.
   */
  readonly activeStatuses = [
    { value: 1, text: 'Active' },
    { value: 0, text: 'Inactive' },
  ];

  /** The fields that the customer's settings and visibility rules allow. */
  shown(fields: PersonField[]): PersonField[] {
    // Filtering keeps the order of the list that is passed in, so the order of these arrays
    // decides the order of the fields. If none is allowed, the result is empty.
    return fields.filter(({ name }) => this.shows().has(name));
  }

  /**
   * Expects an entry of `phones`, as the others have no `verification`. An empty phone number is
   * never unverified. Otherwise the stored status must equal `verifiedPhone`, which is 2: a status
   * of null becomes 0 and a new record without stored data gives NaN, so both count as unverified.
   */
  isUnverified({ name, verification }: PersonField): boolean {
    return Boolean(this.#values()[name]) && Number(this.record()?.[verification!]) !== verifiedPhone;
  }
}
