import { field } from '../../platform/fields.ts';
import type { StoredFile } from '../../platform/files.ts';
import { type Asker, Owned } from '../../platform/owned.ts';
import { perServer } from '../../platform/per-server.ts';

export const ownFiles = new Owned('file', (store) => store.collection<StoredFile>('files'));

/** The field for an uploaded file: the name that the upload returned. */
export const uploadedFile = field
  .text(300)
  .must('a file that was uploaded', (fileName, asker) => ownFiles.by(asker, 'fileName', fileName).length);

export const optionalFile = uploadedFile.optional().like(null);

/** Further tests whether a user may open a secure file. Areas add one for files that they show to staff of other customers. */
export const fileSharings = perServer((): ((asker: Asker, fileName: string) => boolean)[] => []);
