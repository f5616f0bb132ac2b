/*
 * Shows the titles of the custom pages in a table, with links to the form for writing a new page
 * or editing one. The rows come from the list in the service, which the form also updates when it
 * saves. The links `new` and `update` with an id are relative and must match the paths in the
 * routes of this feature.
 */
import { Component, inject } from '@angular/core';

import { FieldHintPipe } from '../shared/fields/field-hint.pipe';
import { listParts } from '../shared/lists/list-parts';
import { CustomPageService } from './custom-page.service';

/**
 * A page whose title is null, undefined or empty appears as "Untitled page", so that its link has
 * a text and the edit button a useful label.
 */
@Component({
  selector: 'app-custom-pages-list',
  imports: [FieldHintPipe, listParts],
  template: `
    <app-list-page
      heading="Custom Pages"
      what="custom pages"
      icon="article"
      emptyText="Pages of your own in the guest app, like house rules or directions."
      [list]="service.customPages"
    >
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />New Custom Page</a>
      <a whenEmpty matButton="tonal" routerLink="new">Write the first page</a>
      <p aboveList class="field-hint">{{ 'guestApp' | fieldHint }}</p>
      <app-table>
        <thead>
          <tr>
            <th>Title</th>
            <th class="row-actions"><span class="cdk-visually-hidden">Edit</span></th>
          </tr>
        </thead>
        <tbody>
          @for (page of service.customPages.rows(); track page.customPageId) {
            @let title = page.customPageTitle || 'Untitled page';
            <tr>
              <td>
                <a class="opens" [routerLink]="['update', page.customPageId]">{{ title }}</a>
              </td>
              <td class="row-actions">
                <a matIconButton [attr.aria-label]="'Edit ' + title" [routerLink]="['update', page.customPageId]"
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
export class CustomPagesListComponent {
  protected readonly service = inject(CustomPageService);

  constructor() {
    // Asks for the list whenever this page is created, because the service uses `load` here and
    // not `loadOnce`.
    this.service.getCustomPages();
  }
}
