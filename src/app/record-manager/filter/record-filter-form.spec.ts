/*
 * Tests the filter form without a component: first the way from form to stored filter and back,
 * then the link between a comparison and its dates.
 */
import { DateTime } from 'luxon';

import type { RecordFilter } from '../../records/filters/record-filters.model';
import { filterNoon } from '../../shared/dates/days';
import { filterOf, recordFilterForm, showFilter } from './record-filter-form';

const day = DateTime.utc(2026, 3, 5);

it('stores the chosen dates and shows the stored filter unchanged', () => {
  const form = recordFilterForm();
  form.patchValue({
    departType: 'between',
    departDate: day,
    departDateTo: day.plus({ days: 2 }),
    companyId: 4,
    FilterName: ' Firm ',
  });
  const filter = filterOf(form);
  expect(filter).toMatchObject({
    departDate: filterNoon(DateTime.utc(2026, 3, 5)),
    departDateTo: filterNoon(DateTime.utc(2026, 3, 7)),
    FilterName: 'Firm',
  });
  // The trip through JSON drops undefined fields, as in stored text. toEqual treats missing and
  // undefined fields alike, so the filters can still match.
  const again = recordFilterForm();
  showFilter(again, JSON.parse(JSON.stringify(filter)) as RecordFilter);
  expect(filterOf(again)).toEqual(filter);
  // The form is still filled here, which proves that fields missing in the new filter are cleared.
  showFilter(again, { roomTypeId: 2 });
  expect(filterOf(again)).toMatchObject({
    roomTypeId: 2,
    departType: undefined,
    departDate: undefined,
    companyId: undefined,
    FilterName: undefined,
    buildingFilter: [],
  });
});

it('requires the dates that the comparison needs, and ignores the others', () => {
  const { controls } = recordFilterForm();
  const { arriveType, arriveDate, arriveDateTo } = controls;
  // A date without a comparison selects "on" by itself.
  arriveDate.setValue(day);
  expect(arriveType.value).toBe('on');
  arriveType.setValue('between');
  expect([arriveDate.valid, arriveDateTo.valid]).toEqual([true, false]);
  arriveDateTo.setValue(day);
  // Leaving "between" clears the second date, so it is no longer required.
  arriveType.setValue('after');
  expect([arriveDate.value, arriveDateTo.value, arriveDateTo.valid]).toEqual([day, null, true]);
  arriveType.setValue(null);
  expect([arriveDate.value, arriveDate.valid]).toEqual([null, true]);
});
