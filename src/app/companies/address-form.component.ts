import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { ControlContainer, ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import { MatTooltip } from '@angular/material/tooltip';

import type { AddressRecord } from '../labels/label.model';
import type { Country } from './company.model';

const syncMarks: Record<number, { icon: string; tip: string } | undefined> = {
  1: { icon: 'sync', tip: 'Synced Field' },
  2: { icon: 'sync_disabled', tip: 'Sync Overridden' },
};

/**
 * The address part of a form. It stands inside an element with `formGroup` or `formGroupName` whose group holds the
 * `addressControls`: its fields are that form's fields.
 */
@Component({
  selector: 'management-address-form',
  imports: [MatCheckbox, MatFormFieldModule, MatIcon, MatInput, MatSelectModule, MatTooltip, ReactiveFormsModule],
  viewProviders: [{ provide: ControlContainer, useFactory: () => inject(ControlContainer, { skipSelf: true }) }],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './address-form.component.html',
  styleUrl: './address-form.component.scss',
})
export class ManagementAddressFormComponent {
  readonly #host = inject(ControlContainer, { skipSelf: true });

  readonly countries = input.required<Country[]>();
  /** Which fields follow an outside source, by their names. */
  readonly syncFields = input<Partial<Record<string, { syncstatus?: number }>>>({});

  readonly texts: { name: keyof AddressRecord; label: string }[] = [
    { name: 'buildingName', label: 'Building Name' },
    { name: 'streetAddress1', label: 'Street Address 1' },
    { name: 'streetAddress2', label: 'Street Address 2' },
    { name: 'streetAddress3', label: 'Street Address 3' },
    { name: 'streetAddress4', label: 'Street Address 4' },
    { name: 'city', label: 'City' },
    { name: 'state', label: 'State' },
    { name: 'postal', label: 'Zip' },
  ];

  /** The building's name has no outside source. */
  syncMark(name: string) {
    return name === 'buildingName' ? undefined : syncMarks[this.syncFields()[name]?.syncstatus ?? 0];
  }

  typed(name: string): void {
    if (name === 'postal') this.#host.control?.get('zip')?.setValue(this.#host.control.get('postal')?.value);
  }
}
