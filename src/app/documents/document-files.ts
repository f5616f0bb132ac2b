import { inject } from '@angular/core';

import { NoticeService } from '../core/notices/notice.service';
import { UploadService } from '../core/requests/upload.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';

const encryptedDocumentDialog = lazyDialog(() => import('./encrypted-document.dialog'));

/**
 * Creates a function that opens a stored file. An encrypted document first asks for the code that was sent by e-mail. Other
 * files are downloaded.
 */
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
