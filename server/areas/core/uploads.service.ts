import { field } from '../../platform/fields.ts';
import type { StoredFile } from '../../platform/files.ts';
import { Owned } from '../../platform/owned.ts';

export const ownFiles = new Owned('file', (store) => store.collection<StoredFile>('files'));

/** The name that an upload was answered with, of one of the customer's files. */
export const uploadedFile = field
  .text(300)
  .must('a file that was uploaded', (fileName, asker) => ownFiles.by(asker, 'fileName', fileName).length);
