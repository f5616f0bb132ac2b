import { computed, inject } from '@angular/core';

import { failureText } from '../../core/notices/failure-text';
import type { ListSource } from '../../core/requests/loaded-list';
import { OpenRecordService } from '../../records/open-record.service';

/** A part of the open record as a source for `app-list-state`. `read` returns undefined until the part is loaded. */
export function partList<T>(read: (record: OpenRecordService['activeRecord']) => T[] | undefined): ListSource<T> {
  const openRecord = inject(OpenRecordService);
  const part = computed(() => read(openRecord.activeRecord));
  return {
    rows: () => part() ?? [],
    loading: () => !part() && !openRecord.failure(),
    failure: () => (!part() && openRecord.failure() ? failureText(openRecord.failure()) : ''),
    retry: () => openRecord.refresh(),
  };
}
