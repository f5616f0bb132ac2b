import { type Signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { map, startWith, switchMap } from 'rxjs';

import type { RecordForm, RecordValues } from './record-form';

/** The current values of a form that a component gets as an input, as a signal. */
export function injectValues(form: Signal<RecordForm>): Signal<Partial<RecordValues>> {
  const values = toObservable(form).pipe(
    switchMap((given) =>
      given.valueChanges.pipe(
        startWith(undefined),
        map((): Partial<RecordValues> => given.getRawValue()),
      ),
    ),
  );
  return toSignal(values, { initialValue: {} });
}
