import { field } from '../../platform/fields.ts';
import type { StoredFile } from '../../platform/files.ts';
import { type Asker, Owned } from '../../platform/owned.ts';
import { perServer } from '../../platform/per-server.ts';

export const ownFiles = new Owned('file', (store) => store.collection<StoredFile>('files'));

/** The name that an upload was answered with, of one of the customer's files. */
export const uploadedFile = field
  .text(300)
  .must('a file that was uploaded', (fileName, asker) => ownFiles.by(asker, 'fileName', fileName).length);

export const optionalFile = uploadedFile.optional().like(null);

/** Who else opens a secure file: an area adds a test for the files that it shows to another customer's staff. */
export const fileSharings = perServer((): ((asker: Asker, fileName: string) => boolean)[] => []);
