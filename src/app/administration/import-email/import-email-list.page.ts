/*
 * Lists the e-mail templates in a table and links each one to its form. The rows belong to the
 * service, and the page only asks for them to be loaded and displays them. The links are relative
 * to the list's address, so template 7 opens at template/7 beside it.
 */
import { Component, inject } from '@angular/core';

import { FieldHintPipe } from '../../shared/fields/field-hint.pipe';
import { listParts } from '../../shared/lists/list-parts';
import { ImportEmailService } from './import-email.service';

/**
 * The pencil leads to the same address as the template's name. It is left out of the tab order, so
 * that keyboard users don't stop twice in a row.
 */
@Component({
  selector: 'app-import-email-list',
  imports: [FieldHintPipe, listParts],
  template: `
    <app-list-page
      heading="Import Email Templates"
      what="templates"
      icon="mail"
      emptyText="A template says how the console reads the e-mails of a sender and makes records from them."
      [list]="templates"
    >
      <p aboveList class="field-hint">{{ 'importSource' | fieldHint }}</p>
      <a pageActions matButton="filled" routerLink="../template/new"><mat-icon svgIcon="add" />New Template</a>
      <a whenEmpty matButton="tonal" routerLink="../template/new">Write the first template</a>
      <app-table>
        <thead>
          <tr>
            <th>Template Name</th>
            <th>Domains</th>
            <th class="figure">Parsing Fields</th>
            <th class="row-actions"><span class="cdk-visually-hidden">Actions</span></th>
          </tr>
        </thead>
        <tbody>
          @for (template of templates.rows(); track template.templateId) {
            @let address = ['../template', template.templateId];
            <tr>
              <td>
                <a class="opens" [routerLink]="address">{{ template.templateName }}</a>
              </td>
              <td>{{ template.domains.join(', ') }}</td>
              <td class="figure">{{ template.fields.length }}</td>
              <td class="row-actions">
                <a
                  matIconButton
                  tabindex="-1"
                  [routerLink]="address"
                  [attr.aria-label]="'Edit ' + template.templateName"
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
export class ImportEmailListComponent {
  /**
   * Shared with the form through the service, which replaces a changed template in this list after
   * saving.
   */
  readonly templates = inject(ImportEmailService).templates;

  /**
   * Saving a new template doesn't add it to the shared list, so the page relies on this load to
   * show it.
   */
  constructor() {
    this.templates.load();
  }
}
