import { inject } from '@angular/core';

import { NoticeService } from '../core/notices/notice.service';
import { UploadService } from '../core/upload.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';

const encryptedDocumentDialog = lazyDialog(() => import('./encrypted-document.dialog'));

/** Gives what opens a stored file: a download, or with the ids of an encrypted one the question for its mailed code. */
export function injectDownloadFile() {
  const [dialogs, notices, upload] = [injectDialogs(), inject(NoticeService), inject(UploadService)];

  return (fileName: string, documentId: number | null = null, documentInstanceId: number | null = null): void => {
    if (!documentId && !documentInstanceId) return upload.downloadSecureFile(fileName);
    upload.downloadEncryptedFile1(documentId, documentInstanceId).subscribe({
      next: () => void dialogs.open(encryptedDocumentDialog, { fileName, documentId, documentInstanceId }),
      error: (failure: unknown) => notices.failed(failure),
    });
  };
}
