/*
 * Creates a custom page or edits an existing one, depending on whether there is a page id. The
 * editor drives the work: it loads the stored page, lays the user's changes over it and hands the
 * result to the service. After saving, it shows a notice and returns to the list.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';

import { NoticeService } from '../core/notices/notice.service';
import { PlaceholderInsertComponent } from '../placeholders/placeholder-insert.component';
import { optional } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { changes } from '../shared/forms/sent-values';
import { CustomPageService } from './custom-page.service';

@Component({
  selector: 'app-custom-pages-form',
  imports: [formParts, PlaceholderInsertComponent],
  template: `
    <app-page
      [heading]="customPageId() ? 'Edit Custom Page' : 'New Custom Page'"
      [detail]="editor.stored()?.customPageTitle ?? ''"
      [loading]="editor.loading()"
    >
      <form autocomplete="off" [formGroup]="form" [appForm]="editor">
        <a loadFailed matButton [routerLink]="list">All custom pages</a>
        <section>
          <app-text-field label="Custom Page Title" [control]="form.controls.customPageTitle" />
          <app-placeholder-insert [insertInto]="body" />
          <app-rich-text #body label="Page text" formControlName="customPageHtml" />
        </section>
        <app-save-bar label="Submit" [cancel]="list" [editor]="editor" />
      </form>
    </app-page>
  `,
  styles: 'section { display: grid; grid-template-columns: minmax(0, 1fr); gap: 0.875rem; padding-top: 1rem; }',
})
export class CustomPagesFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(CustomPageService);
  protected readonly list = '/main/administration/custom-pages';

  /**
   * Has the same name as the parameter in the route `update/:customPageId`. Without a value, the
   * form is for a new page.
   */
  readonly customPageId = input<string>();

  /**
   * The controls are named like the fields of `CustomPage`, so that their values can be spread
   * over a stored page. The form must be declared before the editor, whose initializer reads it.
   */
  readonly form = new FormGroup({ customPageTitle: optional(), customPageHtml: optional() });
  readonly editor = new Editor({
    form: this.form,
    // Undefined means that there is nothing to load, so a new page sends no request.
    load: () => (this.customPageId() ? this.#service.activeCustomPage(this.customPageId()!) : undefined),
    // The stored page comes first, so its id and the unchanged fields are kept. For a new page
    // `stored` is {}, so no id is sent.
    save: (values, stored = {}) => this.#service.saveCustomPage({ ...stored, ...changes(values, stored) }),
    saved: () => {
      void this.#notices.show('Saved Custom Page');
      void this.#router.navigateByUrl(this.list);
    },
  });
}
