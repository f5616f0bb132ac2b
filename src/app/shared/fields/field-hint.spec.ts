/*
 * Draws a field whose hint comes from the `fieldHint` pipe, first without configured hints and
 * then with one that arrives later.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ConfigService } from '../../core/config.service';
import { optional } from '../forms/controls';
import { formParts } from '../forms/form-parts';

@Component({
  imports: [formParts],
  template: `<app-text-field label="Lease" [hint]="'companyLease' | fieldHint" [control]="control" />`,
})
class LeaseComponent {
  readonly control = optional();
}

it("a field shows the server's hint, also when the configuration comes after the page", async () => {
  const page = TestBed.createComponent(LeaseComponent);
  const hint = () => (page.nativeElement as HTMLElement).querySelector('mat-hint')?.textContent;
  await page.whenStable();
  // Undefined means that there is no hint element at all; an empty one would give an empty text.
  expect(hint()).toBeUndefined();

  TestBed.inject(ConfigService).config = { fieldHints: { value: { companyLease: 'Choose it yourself.' } } };
  await page.whenStable();
  expect(hint()).toBe('Choose it yourself.');
});
