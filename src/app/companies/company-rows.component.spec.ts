import { Component, input, output } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl } from '@angular/forms';
import { MatIconTestingModule } from '@angular/material/icon/testing';

import { CompanyRowsComponent, type CompanyRow } from './company-rows.component';
import { CompanySelectComponent } from './company-select.component';

@Component({ selector: 'app-company-select', template: '' })
class SelectStub {
  readonly offersNew = input<boolean>();
  readonly selectedId = input<number | null>();
  readonly companySelected = output<{ companyId: number } | null>();
}

it('draws a row of companies once, however it changes, and removes no other by its button', async () => {
  TestBed.configureTestingModule({ imports: [MatIconTestingModule] });
  TestBed.overrideComponent(CompanyRowsComponent, {
    remove: { imports: [CompanySelectComponent] },
    add: { imports: [SelectStub] },
  });
  const rows = [1, 2, 3].map((companyId) => ({ negation: 0, companyId }));
  const control = new FormControl<CompanyRow[]>(rows, { nonNullable: true });
  const fixture = TestBed.createComponent(CompanyRowsComponent);
  fixture.componentRef.setInput('control', control);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const buttons = () => [...page.querySelectorAll<HTMLElement>('[aria-label="Remove company"]')];
  const before = buttons();

  const selects = fixture.debugElement.queryAll(({ name }) => name === 'app-company-select');
  (selects[0]!.componentInstance as SelectStub).companySelected.emit({ companyId: 4 });
  await fixture.whenStable();
  expect([control.value[0], buttons()]).toEqual([{ negation: 0, companyId: 4 }, before]);

  before[0]!.click();
  await fixture.whenStable();
  before[0]!.click();
  expect(control.value).toEqual(rows.slice(1));
  expect(buttons()).toEqual(before.slice(1));
});
