import { computed, inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { LoadedList } from '../core/requests/loaded-list';
import { LabelAdminService } from './label-admin.service';
import type { SyncEntry } from './label.model';

/** Loads which fields of a room or building are synced with another account, for its form. */
export function injectSyncEntries(synced: (control: string) => void) {
  const [labels, notices] = [inject(LabelAdminService), inject(NoticeService)];
  const list = new LoadedList((of: { roomId: number } | { buildingId: number }) => labels.getSyncLabels(of));
  const entries = computed(() => list.rows().filter(({ syncstatus }) => syncstatus === 1 || syncstatus === 2));
  return {
    list,
    entries,
    /** The synced standard fields, by their `fieldname`. */
    fields: computed<Partial<Record<string, SyncEntry>>>(() =>
      Object.fromEntries(entries().flatMap((entry) => (entry.fieldname ? [[entry.fieldname, entry]] : []))),
    ),
    /** Sends a request that replaces the field of this control by the value of the original. */
    refresh(request: Observable<unknown>, control: string): void {
      request.subscribe({
        next: () => {
          void notices.show('Sync complete');
          synced(control);
        },
        error: (failure: unknown) => notices.failed(failure),
      });
    },
  };
}
