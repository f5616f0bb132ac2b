import { Component, computed, inject, input } from '@angular/core';
import { ControlContainer, type FormGroup } from '@angular/forms';

import type { ListSource } from '../core/requests/loaded-list';
import { formParts } from '../shared/forms/form-parts';
import { MarkComponent } from '../shared/page/mark.component';
import type { AddressControls } from './address-controls';
import type { Country } from './company.model';

const syncMarks: Record<number, { icon: string; tip: string } | undefined> = {
  1: { icon: 'sync', tip: 'Synced Field' },
  2: { icon: 'sync_disabled', tip: 'Sync Overridden' },
};

/**
 * The address fields of a form. The parent element must have a `formGroup` or `formGroupName` that contains the
 * `addressControls`.
 */
@Component({
  selector: 'management-address-form',
  imports: [formParts, MarkComponent],
  templateUrl: './address-form.component.html',
  styles: ':host { display: block; }',
})
export class ManagementAddressFormComponent {
  readonly #host = inject(ControlContainer);

  readonly countries = input.required<Country[] | ListSource<Country>>();
  /** The synchronisation status of fields that come from an outside source, by field name. */
  readonly syncFields = input<Partial<Record<string, { syncstatus?: number }>>>({});

  /**
   * Hides the country field if the host passes no countries. If loading them has failed, the field stays and shows the failure.
   */
  readonly hasCountry = computed(() => {
    const countries = this.countries();
    return !Array.isArray(countries) || countries.length > 0;
  });

  readonly rows: { name: keyof AddressControls; label: string; width?: string }[][] = [
    [
      { name: 'buildingName', label: 'Building Name' },
      { name: 'streetAddress1', label: 'Street Address 1', width: 'long' },
    ],
    [
      { name: 'streetAddress2', label: 'Street Address 2' },
      { name: 'streetAddress3', label: 'Street Address 3' },
      { name: 'streetAddress4', label: 'Street Address 4' },
    ],
    [
      { name: 'city', label: 'City' },
      { name: 'state', label: 'State', width: 'short' },
      { name: 'postal', label: 'Zip', width: 'short' },
    ],
  ];

  get controls(): AddressControls {
    return (this.#host.control as FormGroup<AddressControls>).controls;
  }

  /** The building's name never comes from an outside source. */
  syncMark(name: string) {
    return name === 'buildingName' ? undefined : syncMarks[this.syncFields()[name]?.syncstatus ?? 0];
  }

  typed(name: string): void {
    if (name === 'postal') this.controls.zip.setValue(this.controls.postal.value);
  }
}
