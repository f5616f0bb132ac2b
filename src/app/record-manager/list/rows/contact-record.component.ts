import { Component, computed, inject, input, output } from '@angular/core';

import type { ContactRecord, StayRecord } from '../../../records/record.model';
import { RecordsService } from '../../../records/records.service';
import { buttonParts } from '../../../shared/page/button-parts';
import { MarkComponent } from '../../../shared/page/mark.component';
import { RecordDisplay } from '../record-display.service';
import { alertMarks, paymentMarks } from './record-marks';
import { isStay, type RowLayout } from './record-rows';
import { StayRecordComponent } from './stay-record.component';
import { stayDates } from './stay-texts';

/** A row of a list of records. It shows the person, and for a stay also the stay's details. */
@Component({
  selector: 'app-contact-record',
  imports: [buttonParts, MarkComponent, StayRecordComponent],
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
  /**
   * Whether the row is part of a dialog with related records. There, records open in a new tab, and nothing can be selected or
   * created.
   */
  readonly linked = input(false);
  readonly layout = input<RowLayout>('card');
  readonly child = input(false);
  /** Whether the card is expanded. */
  readonly open = input(true);
  readonly openChange = output<boolean>();

  readonly stay = computed(() => {
    const record = this.record();
    return isStay(record) ? record : undefined;
  });
  readonly name = computed(() => {
    const { firstName, middleName, lastName } = this.record();
    // Child stays are listed below their master stay. Their names are shown only if the customer wants it.
    return this.child() && !this.display.shows().childName
      ? 'Details'
      : [firstName, middleName, lastName].filter(Boolean).join(' ');
  });
  readonly link = computed(() => this.display.linkTo(this.record()));
  readonly alerts = computed(() => alertMarks(this.record()));
  readonly payments = computed(() => paymentMarks(this.record()));

  /**
   * Moves the focus to the actions for the selected records. With the Tab key alone, the user would have to pass hundreds of
   * rows.
   */
  protected goToStrip(): void {
    document.querySelector<HTMLElement>('.strip button')?.focus();
  }
}
