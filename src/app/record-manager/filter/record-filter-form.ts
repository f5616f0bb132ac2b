import { type AbstractControl, type FormControl, FormGroup, type ValidatorFn, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import type { DayComparison, RecordFilter } from '../../records/filters/record-filters.model';
import { filterNoon, pickedDay } from '../../shared/dates/days';
import { type ControlsOf, optional, preset } from '../../shared/forms/controls';

/** The filter fields for the arrival and for the departure. */
export const dayFilters = [
  { name: 'Arrive', type: 'arriveType', from: 'arriveDate', to: 'arriveDateTo' },
  { name: 'Depart', type: 'departType', from: 'departDate', to: 'departDateTo' },
] as const;

/** The form of a stay filter. The controls have the names of the filter's fields. */
export function recordFilterForm() {
  const form = new FormGroup({
    guestStatus: optional<number[]>(),
    excludeAttention: preset(false),
    instanceTypeId: optional<number>(),
    arriveType: optional<DayComparison>(),
    arriveDate: optional<DateTime>(),
    arriveDateTo: optional<DateTime>(),
    departType: optional<DayComparison>(),
    departDate: optional<DateTime>(),
    departDateTo: optional<DateTime>(),
    companyId: optional<number>(),
    payeeId: optional<number>(),
    loyaltyTypes: optional<number[]>(),
    roomTypeId: optional<number>(),
    buildingFilter: preset<number[]>([]),
    FilterName: preset('', Validators.maxLength(100)),
  } satisfies ControlsOf<RecordFilter>);
  const { controls } = form;
  for (const { type, from, to } of dayFilters) linkDays(controls[type], controls[from], controls[to]);
  return form;
}

export type RecordFilterForm = ReturnType<typeof recordFilterForm>;

/** Makes the dates required that a comparison needs. A date without a comparison means "on" that date. */
function linkDays(
  type: FormControl<DayComparison | null>,
  from: FormControl<DateTime | null>,
  to: FormControl<DateTime | null>,
): void {
  const neededWhen =
    (needs: () => boolean): ValidatorFn =>
    ({ value }: AbstractControl) =>
      needs() && !value ? { required: true } : null;
  from.addValidators(neededWhen(() => Boolean(type.value)));
  to.addValidators(neededWhen(() => type.value === 'between'));
  type.valueChanges.subscribe((comparison) => {
    if (!comparison) from.reset();
    if (comparison !== 'between') to.reset();
    from.updateValueAndValidity();
    to.updateValueAndValidity();
  });
  from.valueChanges.subscribe((day) => {
    if (day && !type.value) type.setValue('on');
  });
}

/** Fills the form with a filter. Fields that are missing in the filter are cleared. */
export function showFilter({ controls }: RecordFilterForm, filter: RecordFilter): void {
  const days = Object.fromEntries(
    dayFilters.flatMap(({ from, to }) => [from, to]).map((name) => [name, pickedDay(filter[name])]),
  );
  const shown: Record<string, unknown> = { ...filter, ...days };
  for (const [name, control] of Object.entries(controls))
    (control as FormControl<unknown>).reset(shown[name] ?? undefined);
}

/**
 * Converts the form into a filter. Empty fields become undefined, not null. This removes them from requests, also if the stored
 * filter had a value.
 */
export function filterOf(form: RecordFilterForm): RecordFilter {
  const fields = form.getRawValue();
  const stored = (day: DateTime | null) => day && filterNoon(day);
  const filter = {
    ...fields,
    FilterName: fields.FilterName.trim() || null,
    arriveDate: stored(fields.arriveDate),
    arriveDateTo: stored(fields.arriveDateTo),
    departDate: stored(fields.departDate),
    departDateTo: stored(fields.departDateTo),
  };
  return Object.fromEntries(Object.entries(filter).map(([name, value]) => [name, value ?? undefined]));
}
