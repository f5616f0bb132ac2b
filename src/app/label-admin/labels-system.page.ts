/*
 * Shows the system label form in a page, which takes its loading state from the form's editor
 * through the template reference `form`.
 */
import { Component } from '@angular/core';

import { PageComponent } from '../shared/page/page.component';
import { LabelSystemFormComponent } from './label-system-form.component';

@Component({
  selector: 'app-labels-system',
  imports: [LabelSystemFormComponent, PageComponent],
  template: `<app-page heading="System Labels" [loading]="form.editor.loading()"
    ><label-system-form #form
  /></app-page>`,
})
export class LabelsSystemComponent {}
