/*
 * Shows the discount templates with links to their form and deletes one after confirmation. The
 * links carry the values of the row as query parameters, from which the form page fills itself
 * without a request for that template. The rows are held by `DiscountService`, and this page
 * empties and reloads them whenever it is created.
 */
import { Component, inject } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import type { DiscountTemplate } from '../discount.model';
import { DiscountService } from '../discount.service';

/** Lists the discount templates. A template is passed to its form in the address. */
@Component({
  selector: 'app-discount-templates-list',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Discount Templates"
      what="discount templates"
      icon="percent"
      emptyText="A discount template makes long stays cheaper."
      [list]="list"
    >
      <a pageActions matButton="filled" routerLink="../new"><mat-icon svgIcon="add" />New Template</a>
      <a whenEmpty matButton="tonal" routerLink="../new">Create the first template</a>
      <app-table>
        <thead>
          <tr>
            <th>TEMPLATE NAME</th>
            <th class="figure">#RATES</th>
            <th class="row-actions"><span class="cdk-visually-hidden">Actions</span></th>
          </tr>
        </thead>
        <tbody>
          @for (template of list.rows(); track template.discounttemplateId) {
            @let address = ['..', template.discounttemplateId];
            @let name = template.discountemplatename;
            <tr>
              <td>
                <a class="opens" [routerLink]="address" [queryParams]="query(template)">{{ name }}</a>
                @if (template.default) {
                  &ngsp;<span class="badge active">Default</span>
                }
              </td>
              <td class="figure">{{ rateCount(template) }}</td>
              <td class="row-actions">
                <a
                  matIconButton
                  [attr.aria-label]="'Edit ' + name"
                  [routerLink]="address"
                  [queryParams]="query(template)"
                  ><mat-icon svgIcon="edit"
                /></a>
                <button matIconButton type="button" [attr.aria-label]="'Delete ' + name" (click)="delete(template)">
                  <mat-icon svgIcon="delete" />
                </button>
              </td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class DiscountTemplateListComponent {
  readonly #discount = inject(DiscountService);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  /**
   * The service exists once for the whole application, so this list outlives the page. The dialog
   * that adds rates uses it too.
   */
  protected readonly list = this.#discount.templateList;

  constructor() {
    // The form takes its values from these rows, so rows from before the last save would overwrite newer values.
    this.list.clear();
    this.list.load();
  }

  /**
   * The form page reads these parameters by exactly these names, so a renamed one would arrive
   * there as undefined. `default` is a reserved word and cannot be a variable, which is why it is
   * read from the remaining fields.
   */
  protected query({ range, discountemplatename, discounttemplateId, ...template }: DiscountTemplate) {
    // A query parameter holds text, so the ranges are written as JSON. Without that, each range
    // would end up as "[object Object]".
    return { range: JSON.stringify(range), default: template.default, discountemplatename, discounttemplateId };
  }

  /**
   * `rates` may be a list or a number. Three listed rates and the number 3 both give 3, while an
   * empty list, 0 and null give undefined, which leaves the cell blank.
   */
  protected rateCount({ rates }: DiscountTemplate): number | undefined {
    return (Array.isArray(rates) ? rates.length : rates) || undefined;
  }

  protected async delete({ discounttemplateId, discountemplatename }: DiscountTemplate): Promise<void> {
    // The request is sent only after the user confirms, and a refusal leaves everything as it is.
    if (!(await this.#dialogs.confirm({ message: `Delete "${discountemplatename}"?` }))) return;
    // The request takes a list of ids, so the single id is wrapped in an array.
    this.#discount.deleteDiscountTemplate({ discounttemplateIds: [discounttemplateId] }).subscribe({
      next: () => {
        void this.#notices.show('Discount Template deleted');
        // The deleted row is not taken out here but disappears with the newly loaded rows. After a
        // failure nothing is loaded again, and only the notice appears.
        this.list.load();
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
