/*
 * Creates or changes a location through one flat form, although a record keeps its address in a
 * nested object. The editor spreads the address into the form's controls on loading, and `save`
 * gathers them into an address again. Whether a stored row exists decides what is sent.
 */
import { Component, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { type Observable, of } from 'rxjs';

import { addressControls } from '../../companies/address-controls';
import { ManagementAddressFormComponent } from '../../companies/address-form.component';
import { optional } from '../../shared/forms/controls';
import { editedRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes, filledIn } from '../../shared/forms/sent-values';
import { LocationsService } from '../locations.service';
import { EmployeeService } from '../users/employee.service';
import type { LocationRecord } from './location.model';

/** The form for a location's name and address. */
@Component({
  selector: 'app-location-form',
  imports: [formParts, ManagementAddressFormComponent],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <div class="field-row"><app-text-field class="long" label="Name" [control]="form.controls.locationName" /></div>
      <management-address-form [countries]="countries" />
      <app-save-bar label="SUBMIT" [editor]="editor" />
    </form>
  `,
})
export class LocationFormComponent {
  readonly #locations = inject(LocationsService);
  /**
   * The form doesn't request the countries itself; whoever shows it has to see to that.
   */
  readonly countries = inject(EmployeeService).countryList;

  readonly location = input<LocationRecord>();
  readonly saved = output();

  readonly form = new FormGroup({ locationName: optional(), ...addressControls() });
  readonly editor = new Editor({
    form: this.form,
    ...editedRow<LocationRecord>(this.location, 'locationId', () => this.#locations.list.newest()),
    // A missing address spreads to nothing, so just the name is filled in.
    values: ({ locationName, address }: LocationRecord) => ({ ...address, locationName }),
    save: ({ locationName, ...address }, stored): Observable<unknown> => {
      // The form keeps its values after saving. A second click must not create the same location again.
      if (!this.editor.changed()) return of(false);
      // A stored location is sent whole, with the changed address fields laid over the old ones.
      // If just the city was edited, the street and the address fields without a control keep
      // their stored values. Without a stored address, the comparison is made with an empty
      // object.
      return this.#locations.saveLocation(
        stored
          ? { ...stored, locationName, address: { ...stored.address, ...changes(address, stored.address ?? {}) } }
          : { ...filledIn({ locationName }), address: filledIn(address) },
      );
    },
    saved: () => this.saved.emit(),
  });
}
