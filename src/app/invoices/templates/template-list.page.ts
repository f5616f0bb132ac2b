/*
 * Shows the invoice item templates in a table whose rows link to the form. The rows come from a
 * list in the invoices service, which is requested when the page opens. Rate types, price types
 * and payee types are stored as ids, so their names are looked up in the choices for the cells.
 */
import { Component, inject } from '@angular/core';

import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { shownMoney } from '../../shared/money/money.model';
import type { InvoiceItemTemplate } from '../billing-setup.model';
import { InvoicesService } from '../invoices.service';
import { injectRateChoices } from '../rate-choices';

/** Lists the customer's invoice item templates. */
@Component({
  selector: 'app-invoice-item-template-list',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Invoice Item Templates"
      what="templates"
      icon="file_copy"
      emptyText="A template fills in the name, the price and the taxes of new invoice items."
      [list]="list"
    >
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />New Template</a>
      <a whenEmpty matButton="tonal" routerLink="new">Enter the first template</a>
      <app-table [list]="list">
        <thead>
          <tr>
            <th sortBy="invoiceitemtemplatename">Name</th>
            <th>Rate Type</th>
            <th>Price</th>
            <th>Payee</th>
          </tr>
        </thead>
        <tbody>
          @for (template of list.shown(); track template.invoiceitemtemplateId) {
            <tr>
              <td>
                <a class="opens" [routerLink]="[template.invoiceitemtemplateId]">{{
                  template.invoiceitemtemplatename
                }}</a>
              </td>
              <td>{{ choices.rateTypeName(template.ratetypeId) }}</td>
              <td>{{ price(template) }}</td>
              <td>{{ payee(template) }}</td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class InvoiceItemTemplateListComponent {
  readonly #service = inject(InvoicesService);
  protected readonly choices = injectRateChoices();
  /**
   * Wraps the service's own list, so the page shows whatever that list holds.
   */
  readonly list = new ListView(this.#service.invoiceItemTemplates);

  constructor() {
    // Called without an id, unlike in the form. The result isn't used here, because the table
    // reads the service's list.
    this.#service.getInvoiceItemTemplates();
  }

  /**
   * Returns undefined if no payee type has this id, for example while the choices are still empty.
   * Angular then leaves the cell blank.
   */
  protected payee({ payeetypeId }: InvoiceItemTemplate): string | undefined {
    return this.#service
      .choices('payeeTypes')
      .rows()
      .find((type) => type.payeetypeId === payeetypeId)?.payeetypename;
  }

  /**
   * A price other than 0 wins over rate type and label, as it does in templateValues. A template
   * with a rate type and no price gets just the fixed text, without a price type. Otherwise the
   * amount or "From a label" is joined with the name of the price type, as in "From a label ·
   * Nightly".
   */
  protected price({ price, pricelabelId, priceratetypeId, pricetypeId }: InvoiceItemTemplate): string {
    if (!price && priceratetypeId) return "From the record's rate";
    // A missing name is filtered out, so no separator is left hanging at the end.
    return [!price && pricelabelId ? 'From a label' : shownMoney(price), this.choices.priceTypeName(pricetypeId)]
      .filter(Boolean)
      .join(' · ');
  }
}
