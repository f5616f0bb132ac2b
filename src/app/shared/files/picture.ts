import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { UploadService } from '../../core/requests/upload.service';
import { demandPicture } from './shown-picture';

/**
 * A chosen file that isn't uploaded yet. Forms compare values as JSON, where a `File` is empty, so `chosenAt` tells files
 * apart.
 */
export interface PendingPicture {
  file: File;
  chosenAt: number;
}

/** The value of a picture field: a name in the file store, or a file that is uploaded when the form is saved. */
export type Picture = string | PendingPicture;

const uploaded = new WeakMap<PendingPicture, string>();

/**
 * For the `prepare` step of an `Editor`. It gives the picture's name in the file store, and uploads a pending file first (only
 * once, even if the save is repeated). It gives false when the session has expired.
 */
export function injectStoredPicture() {
  const uploads = inject(UploadService);
  const upload = async (picture: PendingPicture): Promise<string | false> => {
    await demandPicture(picture.file);
    const { fileName } = await firstValueFrom(uploads.uploadImage(picture.file), { defaultValue: { fileName: '' } });
    if (fileName) uploaded.set(picture, fileName);
    return fileName || false;
  };
  return (picture: Picture | null): string | null | Promise<string | false> =>
    typeof picture === 'object' && picture ? (uploaded.get(picture) ?? upload(picture)) : picture;
}
