/*
 * Renders the address form inside a host form and checks two things: which controls its inputs
 * edit, and which fields get a synchronisation mark. The host supplies the form group that the
 * component finds through its parent element, and sync states that cover a marked, an overridden,
 * an unmarked and an exempt field.
 */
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

it('edits the fields of the surrounding form and marks those that are synchronised', async () => {
  TestBed.configureTestingModule({ imports: [MatIconTestingModule] });
  const fixture = TestBed.createComponent(HostComponent);
  const { form } = fixture.componentInstance;
  form.patchValue({ zip: '10001', city: 'Oak' });
  fixture.detectChanges();
  const page = fixture.nativeElement as HTMLElement;
  const field = (label: string) =>
    [...page.querySelectorAll('input')].find(({ labels }) => labels?.[0]?.textContent === label)!;
  // The input labelled Zip edits `postal`. Only `zip` was patched above, so the box starts empty,
  // and typing has to fill both controls.
  const box = field('Zip');
  expect([box.value, field('City').value]).toEqual(['', 'Oak']);

  box.value = '60601';
  box.dispatchEvent(new Event('input', { bubbles: true }));
  expect(form.getRawValue()).toMatchObject({ postal: '60601', zip: '60601' });

  const marks = [...page.querySelectorAll('app-mark')];
  // City has status 1 and postal status 2, in the order of the rows. State has 0 and gets no mark,
  // nor does the building name despite its 1.
  expect(marks.map((mark) => mark.getAttribute('title'))).toEqual(['Synced Field', 'Sync Overridden']);
});
