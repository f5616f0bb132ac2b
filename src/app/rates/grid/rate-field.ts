import { inject, type OutputEmitterRef, type Signal, untracked } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { EditorOptions } from '../../shared/forms/editor';
import { FieldEditor } from '../../shared/forms/field-editor';
import type { Rate } from '../rate.model';

/** Loads the newest version of a unit's rate, or of a group's common values. */
export type NewestRate = (rate: Rate) => Observable<Rate | undefined>;

interface Host {
  rate: Signal<Rate>;
  newest: Signal<NewestRate>;
  saved: OutputEmitterRef<void>;
}

/** The editor for one field of the grid. Each field is saved separately, so unfinished input in another field isn't saved. */
export function rateEditor<F extends FormGroup>(
  { rate, newest, saved }: Host,
  { notice, ...options }: EditorOptions<F, Rate, unknown> & { values(rate: Rate): object; notice(): string },
) {
  const notices = inject(NoticeService);
  return new FieldEditor<F, Rate, unknown>({
    ...options,
    shown: rate,
    load: () => untracked(() => newest()(rate())),
    saved() {
      void notices.show(notice());
      saved.emit();
    },
  });
}

export const hasRates = ({ rateId, rateIds }: Rate): boolean => Boolean(rateId || rateIds?.length);
