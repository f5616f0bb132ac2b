import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { UploadService } from '../../core/upload.service';
import { demandPicture } from './shown-picture';

/** A file that has been chosen and not uploaded yet. Forms compare values as texts, in which only `chosenAt` tells files apart. */
export interface PendingPicture {
  file: File;
  chosenAt: number;
}

/** What a picture field holds: a name in the file store, or a file that goes there when the form is saved. */
export type Picture = string | PendingPicture;

const uploaded = new WeakMap<PendingPicture, string>();

/**
 * For what a save has to `prepare`: gives the picture's name in the file store. A pending file is uploaded, once. False when
 * the sign-in has run out.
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
