import { Component, computed, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { Charge, InvoiceItem } from '../../../invoices/invoice-item.model';
import { InvoiceStatus } from '../../../invoices/invoice.model';
import { shownDate, shownPeriod } from '../../../shared/dates/shown-date.model';
import type { Ticks } from '../../../shared/lists/ticks';
import { MoneyPipe } from '../../../shared/money/money.pipe';
import { MarkComponent } from '../../../shared/page/mark.component';

/** One item of a record, and how far each of its charges has come. */
@Component({
  selector: 'app-record-item',
  imports: [MarkComponent, MatButton, MoneyPipe],
  templateUrl: './record-item.component.html',
  styleUrl: './record-item.component.scss',
})
export class RecordItemComponent {
  readonly item = input.required<InvoiceItem>();
  readonly ticks = input.required<Ticks<Charge>>();
  readonly edit = output();
  /** With the id of a charge's invoice. */
  readonly view = output<number>();

  /** On a paid invoice it may be open: a wrong price that has made it a paid one is put right here. */
  protected readonly isLocked = computed(() => this.item().charges[0]?.invoicestatusId === InvoiceStatus.void);

  protected readonly shownPeriod = shownPeriod;

  protected moment(stored: string | null | undefined): string {
    return shownDate(stored, 'moment') || 'N/A';
  }
}
