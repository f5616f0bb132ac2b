/*
 * Types days without their year into date fields, by dispatching the events of a real entry, and
 * checks which year each control ends up with. The first suite uses two separate fields that are
 * joined by `min`, and renders after each entry. The last test uses the range field and doesn't
 * render between its two entries. The clock stands at the end of December, so that the right year
 * is often not the current one.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormGroup } from '@angular/forms';

import { dayText, pickedDay } from '../dates/days';
import { optional } from '../forms/controls';
import { DateFieldComponent } from './date-field.component';
import { DateRangeFieldComponent } from './date-range-field.component';
import { formProviders } from './form-providers';
import type { DateTime } from 'luxon';

@Component({
  imports: [DateFieldComponent],
  providers: [formProviders],
  template: `
    <app-date-field coming label="Arrival" [control]="form.controls.arrival" />
    <app-date-field coming label="Departure" [control]="form.controls.departure" [min]="form.controls.arrival.value" />
  `,
})
class StayDaysComponent {
  readonly form = new FormGroup({ arrival: optional<DateTime>(), departure: optional<DateTime>() });
}

describe('the days of a stay, typed without their year', () => {
  // Only `Date` is faked, so timers still run for real.
  beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-28T15:00:00Z'), toFake: ['Date'] }));
  afterEach(() => void vi.useRealTimers());

  // Each row has a name, the days before, the days expected and the entries in the order of
  // typing, with "a" for arrival and "d" for departure. In "a year too long, corrected", the
  // arrival becomes 2027-02-10. The departure 2/9 would lie before it and so lands in 2028. The
  // next entry, 2/12, must give 2027 again, so the guessed year may not serve as the previous
  // value.
  it.each<[string, string, string, string[]]>([
    ['a January stay', '2027-01-03 2027-01-07', '2027-01-04 2027-01-08', ['a 1/4', 'd 1/8']],
    ['to the month before, departure first', '2026-08-20 2026-08-27', '2026-07-08 2026-07-15', ['d 7/15', 'a 7/8']],
    ['one to come, to the month before', '2027-08-20 2027-08-27', '2027-07-08 2027-07-15', ['d 7/15', 'a 7/8']],
    ['a lease that is extended', '2026-09-01 2027-10-31', '2026-09-01 2027-12-15', ['d 12/15']],
    ['over New Year', '2027-01-03 2027-01-07', '2026-12-30 2027-01-02', ['a 12/30', 'd 1/2']],
    ['after an entry that is no day', '2027-01-03 2027-01-07', '2027-01-04 2027-01-07', ['a 1/44', 'a 1/4']],
    ['after one that was left unfinished', '2028-01-03 2028-01-07', '2028-01-04 2028-01-07', ['a 1/', 'a 1/4']],
    [
      'a day that has a year, then the other',
      '2027-08-20 2027-08-27',
      '2028-08-20 2028-08-27',
      ['a 8/20/2028', 'd 8/27'],
    ],
    ['a year long, then the arrival', '2027-08-20 2027-08-27', '2027-08-22 2028-08-21', ['d 8/21/2028', 'a 8/22']],
    ['a longer stay', '2027-08-20 2027-08-27', '2027-08-22 2028-06-30', ['d 6/30/2028', 'a 8/22']],
    ['a new stay, from today', '2026-12-28 2026-12-29', '2027-08-20 2027-08-27', ['a 8/20', 'd 8/27']],
    ['a new stay, departure first', '2026-12-28 2026-12-29', '2027-08-20 2027-08-27', ['d 8/27', 'a 8/20']],
    ['an empty stay', '', '2027-01-04 2027-01-09', ['a 1/4', 'd 1/9']],
    ['an empty stay, departure first', '', '2027-01-04 2027-01-09', ['d 1/9', 'a 1/4']],
    ['a year too long, corrected', '2026-12-28 2026-12-29', '2027-02-10 2027-02-12', ['a 2/10', 'd 2/9', 'd 2/12']],
    [
      'the same, with another arrival',
      '2026-12-28 2026-12-29',
      '2027-02-07 2027-02-09',
      ['a 2/10', 'd 2/9', 'a 2/7', 'd 2/9'],
    ],
    ['a past one', '2024-03-01 2024-03-08', '2024-03-05 2024-03-12', ['a 3/5', 'd 3/12']],
  ])('%s: from "%s" to "%s"', (_what, before, after, entries) => {
    const page = TestBed.createComponent(StayDaysComponent);
    const { form } = page.componentInstance;
    const [arrival, departure] = before.split(' ').map(pickedDay);
    form.reset({ arrival, departure });
    document.body.append(page.nativeElement as HTMLElement);
    page.detectChanges();
    // The boxes come in the order of the template: arrival, then departure.
    const boxes = (page.nativeElement as HTMLElement).querySelectorAll('input');
    for (const entry of entries) {
      const [field, typed] = entry.split(' ') as [string, string];
      const box = boxes[field === 'a' ? 0 : 1]!;
      // Starts a new entry: the directive may now take the control's present day as the one that
      // lends its year.
      box.dispatchEvent(new Event('focus'));
      // An event for each letter, as when typing.
      for (let length = 0; length <= typed.length; length++) {
        // Length 0 comes first, so the box is emptied before the first letter. For "1/4", the
        // texts "", "1", "1/" and "1/4" are read in turn, and the day held from before the entry
        // must outlast the unfinished ones.
        box.value = typed.slice(0, length);
        box.dispatchEvent(new Event('input'));
      }
      box.dispatchEvent(new Event('change'));
      box.dispatchEvent(new Event('blur'));
      // Hands a new arrival to the departure field as its `min` before the next entry is typed.
      page.detectChanges();
    }
    // The values follow the order in which the form group declares its controls, so arrival comes
    // first, as in the expected text.
    const shown = Object.values(form.value).map((day) => day && dayText(day));
    expect(shown.join(' ')).toBe(after);
  });
});

it('both days of a range know each other also when they are typed before the page is drawn again', () => {
  vi.useFakeTimers({ now: new Date('2030-12-27T15:00:00Z'), toFake: ['Date'] });
  // The range field is created without a host component, so the test module has to provide what
  // `StayDaysComponent` provides above.
  TestBed.configureTestingModule({ providers: [formProviders] });
  const field = TestBed.createComponent(DateRangeFieldComponent);
  const [start, end] = [optional<DateTime>(), optional<DateTime>()];
  for (const [name, value] of Object.entries({ label: 'Period', start, end, past: true }))
    field.componentRef.setInput(name, value);
  field.detectChanges();
  const boxes = (field.nativeElement as HTMLElement).querySelectorAll('input');
  // Without a render in between, a start passed as a plain value would still be the old one when
  // 1-2 is read. The start control already holds 2030-12-30, so the end falls in 2031.
  ['12-30', '1-2'].forEach((typed, place) => {
    boxes[place]!.value = typed;
    boxes[place]!.dispatchEvent(new Event('input'));
  });
  expect([start, end].map(({ value }) => value && dayText(value))).toEqual(['2030-12-30', '2031-01-02']);
  vi.useRealTimers();
});
