import { Component, computed, inject, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import type { ContactRecord, StayRecord } from '../../../records/record.model';
import { RecordsService } from '../../../records/records.service';
import { MarkComponent } from '../../../shared/page/mark.component';
import { RecordDisplay } from '../record-display.service';
import { alertMarks, paymentMarks } from './record-marks';
import { isStay, type RowLayout } from './record-rows';
import { StayRecordComponent } from './stay-record.component';
import { stayDates } from './stay-texts';

/** One row of a list of records: the person, and the stay where the record is one. */
@Component({
  selector: 'app-contact-record',
  imports: [MarkComponent, MatIcon, MatIconButton, StayRecordComponent],
  templateUrl: './contact-record.component.html',
  styleUrl: './contact-record.component.scss',
  host: {
    '[class]': 'layout() === "card" ? "card" : "columns " + layout()',
    '[class.contact]': '!stay()',
    '[class.child]': 'child()',
    '[class.linked]': 'linked()',
  },
})
export class ContactRecordComponent {
  readonly records = inject(RecordsService);
  readonly display = inject(RecordDisplay);
  protected readonly stayDates = stayDates;

  readonly record = input.required<StayRecord | ContactRecord>();
  /** In a dialog of related records: nothing is selected or created there, and records open in a new tab. */
  readonly linked = input(false);
  readonly layout = input<RowLayout>('card');
  readonly child = input(false);
  /** Whether a card shows all it has. */
  readonly open = input(true);
  readonly openChange = output<boolean>();

  readonly stay = computed(() => {
    const record = this.record();
    return isStay(record) ? record : undefined;
  });
  readonly name = computed(() => {
    const { firstName, middleName, lastName } = this.record();
    // Child stays stand under their master, by name only where the customer wants it.
    return this.child() && !this.display.shows().childName
      ? 'Details'
      : [firstName, middleName, lastName].filter(Boolean).join(' ');
  });
  readonly link = computed(() => this.display.linkTo(this.record()));
  readonly alerts = computed(() => alertMarks(this.record()));
  readonly payments = computed(() => paymentMarks(this.record()));

  /** By keys, what can be done with the ticked records would lie hundreds of others away. */
  protected goToStrip(): void {
    document.querySelector<HTMLElement>('.strip button')?.focus();
  }
}
