import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, output, TemplateRef } from '@angular/core';

import { listParts } from '../../shared/lists/list-parts';
import type { Charge, InvoiceItem } from '../invoice-item.model';
import { itemPeriod } from '../pricing/naming.model';

/** Lists invoice items with their charges. The host passes a template for the control that selects a charge. */
@Component({
  selector: 'app-found-items',
  imports: [listParts, NgTemplateOutlet],
  templateUrl: './found-items.component.html',
  styleUrl: './found-items.component.scss',
})
export class FoundItemsComponent {
  readonly items = input.required<readonly InvoiceItem[]>();
  readonly edit = output<InvoiceItem>();
  protected readonly choice = contentChild.required(TemplateRef<{ $implicit: Charge }>);
  protected readonly itemPeriod = itemPeriod;
}
