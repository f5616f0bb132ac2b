import { inject } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';

/** Sends one change of rates and tells how it went; the promise says whether it was stored. */
export function injectRateChange() {
  const notices = inject(NoticeService);
  return (request: Observable<unknown>, notice: string) =>
    new Promise<boolean>((resolve) =>
      request.subscribe({
        next: () => {
          void notices.show(notice);
          resolve(true);
        },
        error: (failure: unknown) => {
          notices.failed(failure);
          resolve(false);
        },
      }),
    );
}

/** The fields that took the place of others when the list was loaded again, which may happen while one is being saved. */
const successors = new WeakMap<AbstractControl, AbstractControl>();

/** What was typed and hasn't been confirmed yet is still there after the list was loaded again. */
export function keepTyped<T>(control: AbstractControl<T>, before: AbstractControl<T> | undefined): void {
  if (!before?.dirty) return;
  control.setValue(before.value);
  control.markAsDirty();
  successors.set(before, control);
}

/** For a field that is about to be sent. What this gives is called once it is stored: what was typed since then stays to be sent. */
export function whenStored(control: AbstractControl<unknown>): () => void {
  const sent = JSON.stringify(control.value);
  return () => {
    for (let field: AbstractControl | undefined = control; field; field = successors.get(field))
      if (JSON.stringify(field.value) === sent) field.markAsPristine();
  };
}

/** Whether the fields can be sent; those that can't say why. */
export function areRight(...controls: AbstractControl[]): boolean {
  for (const control of controls.filter(({ invalid }) => invalid)) {
    control.markAsDirty();
    control.markAsTouched();
  }
  return !controls.some(({ invalid }) => invalid);
}
