/*
 * Sends the name of a new family and the chosen type of service, then has the service update its
 * list of families. Both fields are required, and the choices of the type come from the shared
 * service.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { tap } from 'rxjs';

import { required } from '../shared/forms/controls';
import { formParts } from '../shared/forms/form-parts';
import { panelEditor } from '../shared/forms/panel-editor';
import { ServicesService } from './services.service';

/** Adds a family to a type of service. A family is a named group of services. */
@Component({
  selector: 'services-family-form',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <div class="field-row">
        <app-text-field label="Family Name" [control]="form.controls.newServiceFamily" />
        <app-select-field
          label="Related Category"
          optionValue="refServiceId"
          optionText="Description"
          [control]="form.controls.newServiceFamilyType"
          [options]="service.typesList"
        />
      </div>
      <app-save-bar label="Submit" [editor]="editor" />
    </form>
  `,
})
export class FamilyFormComponent {
  protected readonly service = inject(ServicesService);

  /**
   * The type is a number because the select field stores the option's `refServiceId`, not the
   * description it displays.
   */
  readonly form = new FormGroup({ newServiceFamily: required(), newServiceFamilyType: required<number>() });
  readonly editor = panelEditor({
    form: this.form,
    // The `!` marks rely on both required fields being filled before this runs. The list is
    // updated only after a reply, so a failed request leaves it alone.
    save: ({ newServiceFamily, newServiceFamilyType }) =>
      this.service
        .addServiceFamily({ serviceFamily: newServiceFamily!, serviceType: newServiceFamilyType! })
        .pipe(tap(() => this.service.updateFamilyList())),
  });
}
