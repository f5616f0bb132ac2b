import { inject } from '@angular/core';
import { type Observable, tap } from 'rxjs';

import { NoAnswer } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { TranslationService } from '../../core/translation.service';
import { RecordsService } from '../../records/records.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import type { BulkAction } from './bulk-action.model';

/** The parts that the five forms of the dialog for bulk actions share. */
export function injectBulk() {
  const dialog = injectDialog<BulkAction>();
  const notices = inject(NoticeService);
  const records = inject(RecordsService);
  const word = inject(TranslationService).guestWord;
  const { guests } = dialog.data;
  const reloadList = () => records.getRecords({ customerrecordviewId: records.activeRecordViewId });
  return {
    guests,
    word,
    heading: `Bulk ${word} Action`,
    subheading: `${guests.length} selected`,
    getBulkGuestIds: (leftOut?: number | null) =>
      guests.map(({ customerguestinstanceId }) => customerguestinstanceId).filter((id) => id !== leftOut),
    reloadList,
    /**
     * Reloads the list if the connection is lost during the request. The server may have carried it out nevertheless, and the
     * list shows whether it did.
     */
    shownInList: <T>(request: Observable<T>) =>
      request.pipe(tap({ error: (failure: unknown) => failure instanceof NoAnswer && reloadList() })),
    done(notice?: string): void {
      if (notice) void notices.show(notice);
      dialog.close();
    },
  };
}
