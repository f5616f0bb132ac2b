/*
 * Checks how the rows of the company list control behave on screen when a company changes and when
 * a row is removed. The real company select is replaced by a stub, so the test can set a row's
 * company directly and needs no company service.
 */
import { Component, input, model } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';

import { companyRows, CompanyRowsComponent } from './company-rows.component';
import { CompanySelectComponent } from './company-select.component';

/**
 * Has the same selector as the real component, so the template of the rows picks it up. The model
 * makes it usable as a form control.
 */
@Component({ selector: 'app-company-select', template: '' })
class SelectStub {
  readonly offersNew = input<boolean>();
  readonly value = model<number | null>();
}

it('keeps the element of a row when its company changes, and removes only the row whose button was clicked', async () => {
  TestBed.configureTestingModule({ imports: [MatIconTestingModule] });
  TestBed.overrideComponent(CompanyRowsComponent, {
    remove: { imports: [CompanySelectComponent] },
    add: { imports: [SelectStub] },
  });
  const rows = [1, 2, 3].map((companyId) => ({ negation: 0, companyId }));
  const list = companyRows();
  list.reset(rows);
  const fixture = TestBed.createComponent(CompanyRowsComponent);
  fixture.componentRef.setInput('list', list);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const buttons = () => [...page.querySelectorAll<HTMLElement>('[aria-label="Remove company"]')];
  // Keeps the buttons from before the changes, so that one can still be clicked after its row is
  // gone.
  const before = buttons();

  const selects = fixture.debugElement.queryAll(({ name }) => name === 'app-company-select');
  (selects[0]!.componentInstance as SelectStub).value.set(4);
  await fixture.whenStable();
  expect([list.value[0], buttons()]).toEqual([{ negation: 0, companyId: 4 }, before]);

  before[0]!.click();
  await fixture.whenStable();
  // The second click comes from a button whose row has already been removed. It must not take the
  // next row with it, so companies 2 and 3 remain.
  before[0]!.click();
  expect(list.value).toEqual(rows.slice(1));
  expect(buttons()).toEqual(before.slice(1));
});
