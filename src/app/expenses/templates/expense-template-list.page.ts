import { Component, inject } from '@angular/core';

import { LoadedList } from '../../core/requests/loaded-list';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { priceSourceOf } from '../expense.model';
import { ExpenseService } from '../expense.service';

@Component({
  selector: 'app-expense-templates',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Expense Templates"
      what="expense templates"
      icon="receipt_long"
      emptyText="Use a template for an expense that you have often. You can schedule it for a stay, a unit or a building."
      [list]="list"
    >
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />New Template</a>
      <a whenEmpty matButton="tonal" routerLink="new">Make the first template</a>
      <app-table [list]="list">
        <thead>
          <tr>
            <th sortBy="expensetemplatename">Name</th>
            <th>Description</th>
            <th class="figure">Price</th>
          </tr>
        </thead>
        <tbody>
          @for (template of list.shown(); track template.expensetemplateId) {
            <tr>
              <td>
                <a class="opens" [routerLink]="[template.expensetemplateId]">{{ template.expensetemplatename }}</a>
              </td>
              <td>{{ template.description }}</td>
              <td class="figure">{{ (template.price | money) || 'From a ' + priceSourceOf(template) }}</td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class ExpenseTemplateListComponent {
  readonly #service = inject(ExpenseService);
  readonly #templates = new LoadedList(() => this.#service.getExpenseTemplates());

  protected readonly priceSourceOf = priceSourceOf;
  readonly list = new ListView(this.#templates);

  constructor() {
    this.#templates.load();
  }
}
