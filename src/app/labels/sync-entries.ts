import { computed, inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { LoadedList } from '../core/loaded-list';
import { NoticeService } from '../core/notices/notice.service';
import { LabelAdminService } from './label-admin.service';
import type { SyncEntry } from './label.model';

/** For the form of a room or a building: which of its fields follow another account. */
export function injectSyncEntries(synced: (control: string) => void) {
  const [labels, notices] = [inject(LabelAdminService), inject(NoticeService)];
  const list = new LoadedList((of: { roomId: number } | { buildingId: number }) => labels.getSyncLabels(of));
  const entries = computed(() => list.rows().filter(({ syncstatus }) => syncstatus === 1 || syncstatus === 2));
  return {
    list,
    entries,
    /** By their `fieldname`. */
    fields: computed<Partial<Record<string, SyncEntry>>>(() =>
      Object.fromEntries(entries().flatMap((entry) => (entry.fieldname ? [[entry.fieldname, entry]] : []))),
    ),
    /** Sends the request that takes the field of this control from its source again. */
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
