/*
 * Mounts the date filter in a reactive form, types into its second input and checks what reaches
 * the form. The steps share one fixture, so each starts from the state the previous one left.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';

import { provideConsoleDates } from '../dates/console-dates';
import type { DateFilterOption } from '../dates/date-filter.model';
import { FilterDateComponent } from './filter-date.component';

@Component({
  imports: [FilterDateComponent, ReactiveFormsModule],
  template: `<form [formGroup]="form"><app-filter-date label="Due Date" formControlName="due" /></form>`,
})
class HostComponent {
  /**
   * `date` is filled although the kind is `between`, so that the last check can show that typing
   * an end day leaves it alone.
   */
  readonly form = new FormGroup({
    due: new FormControl<DateFilterOption>({
      dateType: 'between',
      date: '2030-01-02T00:00:00.000Z',
      dateStart: '2030-03-05T00:00:00.000Z',
      dateEnd: null,
    }),
  });
}

it('reports the typed day in every time zone, keeps the other kinds’ days, and holds the form while it can’t be read', async () => {
  TestBed.configureTestingModule({ providers: [provideConsoleDates()] });
  const fixture = TestBed.createComponent(HostComponent);
  await fixture.whenStable();
  const { form } = fixture.componentInstance;
  const [start, end] = (fixture.nativeElement as HTMLElement).querySelectorAll('input');
  // Setting `value` from code fires no event, so the listeners need this one dispatched.
  const type = (text: string) => {
    end!.value = text;
    end!.dispatchEvent(new Event('input'));
  };
  // Midnight UTC on March 5 is still March 4 west of Greenwich, so a local reading would show
  // 03/04/2030 there.
  expect([start!.value, form.dirty]).toEqual(['03/05/2030', false]);

  type('soon');
  expect(form.valid).toBe(false);
  type('3/9/2030');
  expect(form.valid).toBe(true);
  expect(form.value.due).toEqual({
    dateType: 'between',
    date: '2030-01-02T00:00:00.000Z',
    dateStart: '2030-03-05T00:00:00.000Z',
    dateEnd: '2030-03-09T00:00:00.000Z',
  });
});
