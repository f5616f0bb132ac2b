import { Component, computed, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { Charge, InvoiceItem } from '../../../invoices/invoice-item.model';
import { InvoiceStatus } from '../../../invoices/invoice.model';
import { itemPeriod } from '../../../invoices/pricing/naming.model';
import { shownDate } from '../../../shared/dates/shown-date.model';
import type { Ticks } from '../../../shared/lists/ticks';
import { MoneyPipe } from '../../../shared/money/money.pipe';
import { MarkComponent } from '../../../shared/page/mark.component';

/** An invoice item of a record, with the status of each of its charges. */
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
  /** Emits the id of the invoice that the user wants to see. */
  readonly view = output<number>();

  /**
   * Items on void invoices can't be opened. Items on paid invoices can: a price that was set too low by mistake turns a partly
   * paid invoice into a paid one, and is corrected here.
   */
  protected readonly isLocked = computed(() => this.item().charges[0]?.invoicestatusId === InvoiceStatus.void);

  protected readonly itemPeriod = itemPeriod;

  protected moment(stored: string | null | undefined): string {
    return shownDate(stored, 'moment') || 'N/A';
  }
}
