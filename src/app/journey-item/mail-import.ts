/*
 * Checks the size of an e-mail file, sends it with the ids of the user, and reports success or
 * failure as a notice.
 */
import { inject } from '@angular/core';

import { refusalText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { LoginService } from '../core/session/login.service';
import { type EmailImport, RecordOperationsService } from '../records/record-operations.service';
import { sizeRefusal } from '../shared/files/file-drop.component';

/**
 * Callers leave out these three fields, because the import fills them in itself.
 */
type Import = Omit<EmailImport, 'customerId' | 'userId' | 'moduleId'>;

/** Creates a function that adds an e-mail file to a journey or to a room's history, and shows the result. */
export function injectMailImport(): (file: File, description: Import, done: () => void) => void {
  // Services are injected here and not in the returned function, which runs later, outside the
  // injection context.
  const [login, notices, operations] = [inject(LoginService), inject(NoticeService), inject(RecordOperationsService)];
  return (file, { type, ...about }, done) => {
    // A file for a room may have 100 megabytes, others 20. A refused file is never sent, and
    // `done` isn't called.
    const refusal = sizeRefusal(file, about.customerTabletId ? 100 : 20);
    if (refusal) return void notices.show(refusal);
    const { customerId, userId } = login.user;
    operations.convertEmltoJSON(file, { type, customerId, userId, moduleId: 1, ...about }).subscribe({
      next: () => {
        done();
        void notices.show('Email Imported Succesfully');
      },
      error: (failure: unknown) => void notices.showUntilSeen(refusalText('Error: Please try again.', failure)),
    });
  };
}
