/*
 * Loads the rate templates when the page opens and shows them in a table. Both links of a row pass
 * the whole template as query parameters, and the form fills its fields from these. The router
 * turns the values into text and leaves out null and undefined ones, so the form has to restore
 * numbers and cope with gaps. A new field of a template therefore reaches the form through the
 * address as well.
 */
import { Component, inject } from '@angular/core';

import { LoadedList } from '../../core/requests/loaded-list';
import { injectRateChoices } from '../../invoices/rate-choices';
import { listParts } from '../../shared/lists/list-parts';
import { RateTemplateService } from '../rate-template.service';

/** Lists the templates for new rates. A template is passed to its form in the address. */
@Component({
  selector: 'app-rates-templates-list',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Rate Templates"
      what="rate templates"
      icon="price_change"
      emptyText="A rate template fills in some fields when you add a rate in the rate grid."
      [list]="list"
    >
      <a whenEmpty matButton="tonal" routerLink="../new">Create the first template</a>
      <app-table>
        <thead>
          <tr>
            <th>Name</th>
            <th>Rate Type</th>
            <th>Price Type</th>
            <th>Description</th>
            <th class="row-actions"><span class="cdk-visually-hidden">Actions</span></th>
          </tr>
        </thead>
        <tbody>
          @for (template of list.rows(); track template.ratetemplateId) {
            @let address = ['..', template.ratetemplateId];
            <tr>
              <td>
                <a class="opens" [routerLink]="address" [queryParams]="template">{{ template.ratetemplatename }}</a>
              </td>
              <td>{{ choices.rateTypeName(template.ratetypeId) }}</td>
              <td>{{ choices.priceTypeName(template.pricetypeId) }}</td>
              <td>{{ template.description }}</td>
              <td class="row-actions">
                <a
                  matIconButton
                  [attr.aria-label]="'Edit ' + template.ratetemplatename"
                  [routerLink]="address"
                  [queryParams]="template"
                  ><mat-icon svgIcon="edit"
                /></a>
              </td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class RateTemplateListComponent {
  /**
   * A template holds only the ids of its rate type and price type. The table looks up their names
   * here.
   */
  protected readonly choices = injectRateChoices();
  readonly #rate = inject(RateTemplateService);
  /**
   * No rate type is passed, so the list contains the templates of all types.
   */
  protected readonly list = new LoadedList(() => this.#rate.getRateTemplate());

  constructor() {
    this.list.load();
  }
}
