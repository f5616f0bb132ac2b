import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { MatInputModule } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { notificationChannels } from '../../core/channels.model';
import { CompanySelectComponent } from '../../companies/company-select.component';
import { today } from '../../shared/dates/days';
import type { RecordData } from '../open-record.model';
import { RecordTypesService } from '../record-types.service';
import { fieldError } from './field-error';
import { injectValues } from './form-state';
import type { RecordField, RecordForm } from './record-form';
import { injectRecordLabels } from './record-labels';

interface PersonField {
  name: RecordField;
  type?: 'date' | 'email' | 'tel';
  /** Where the record says whether the number has been verified. */
  verification?: 'mobileVerificationStatusId' | 'mobileVerificationStatusId2' | 'mobileVerificationStatusId3';
}

const verified = 2;

/** The fields of a form that describe the person: of a contact, or of the contact of a stay. */
@Component({
  selector: 'app-person-fields',
  imports: [
    CompanySelectComponent,
    MatDatepickerModule,
    MatInputModule,
    MatSelectModule,
    MatSlideToggle,
    ReactiveFormsModule,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './person-fields.component.html',
  styleUrl: './record-fields.scss',
})
export class PersonFieldsComponent {
  readonly form = input.required<RecordForm>();
  readonly shows = input.required<ReadonlySet<RecordField>>();
  /** The stored record; nothing for a new one. */
  readonly record = input<RecordData>();

  readonly labels = injectRecordLabels();
  readonly contactTypes = toSignal(inject(RecordTypesService).contactTypes, { requireSync: true });
  readonly error = fieldError;

  readonly #values = injectValues(this.form);
  /** In whole years; nothing without a date of birth. */
  readonly age = computed(() => {
    const born = this.#values().dateOfBirth;
    return born ? `Age ${Math.floor(today().diff(born, 'years').years)}` : '';
  });

  readonly fields: PersonField[] = [
    { name: 'firstName' },
    { name: 'middleName' },
    { name: 'lastName' },
    { name: 'guestTitle' },
    { name: 'dateOfBirth', type: 'date' },
    { name: 'address1_home' },
    { name: 'city_home' },
    { name: 'state_home' },
    { name: 'postal_home' },
    { name: 'country_home' },
    { name: 'MobilePhone', type: 'tel', verification: 'mobileVerificationStatusId' },
    { name: 'mobilePhone2', type: 'tel', verification: 'mobileVerificationStatusId2' },
    { name: 'mobilePhone3', type: 'tel', verification: 'mobileVerificationStatusId3' },
    { name: 'email', type: 'email' },
  ];
  /** A person's preference is one of the first seven: those without an order of tries. */
  readonly channels = notificationChannels.slice(0, 7).map((channel) => channel.refNotificationTypeDescription);

  isUnverified({ verification }: PersonField): boolean {
    return verification !== undefined && Number(this.record()?.[verification]) !== verified;
  }
}
