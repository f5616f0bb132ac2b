import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatIconTestingModule } from '@angular/material/icon/testing';

import { addressControls } from './address-controls';
import { ManagementAddressFormComponent } from './address-form.component';

@Component({
  imports: [ManagementAddressFormComponent, ReactiveFormsModule],
  template: `
    <form [formGroup]="form">
      <management-address-form [countries]="countries" [syncFields]="syncFields" />
    </form>
  `,
})
class HostComponent {
  readonly form = new FormGroup(addressControls());
  countries = [{ countryId: 1, countryName: 'United States' }];
  readonly syncFields = {
    city: { syncstatus: 1 },
    postal: { syncstatus: 2 },
    state: { syncstatus: 0 },
    buildingName: { syncstatus: 1 },
  };
}

it('fills the fields of the form around it and marks the synced ones', async () => {
  TestBed.configureTestingModule({ imports: [MatIconTestingModule] });
  const fixture = TestBed.createComponent(HostComponent);
  const { form } = fixture.componentInstance;
  form.patchValue({ zip: '10001', city: 'Oak' });
  fixture.detectChanges();
  const page = fixture.nativeElement as HTMLElement;
  const box = page.querySelector<HTMLInputElement>('.postal input')!;
  expect([box.value, page.querySelector<HTMLInputElement>('.city input')!.value]).toEqual(['', 'Oak']);

  box.value = '60601';
  box.dispatchEvent(new Event('input'));
  expect(form.getRawValue()).toMatchObject({ postal: '60601', zip: '60601' });

  const marks = [...page.querySelectorAll('mat-icon[aria-label]')];
  expect(marks.map((mark) => mark.getAttribute('aria-label'))).toEqual(['Synced Field', 'Sync Overridden']);
});
