import { inject } from '@angular/core';
import { from, map, type Observable, of, switchMap, tap } from 'rxjs';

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

/** For the first step of a save: gives the picture's name in the file store. A pending file is uploaded, once, if it is one. */
export function injectStoredPicture(): (picture: Picture | null) => Observable<string | null> {
  const uploads = inject(UploadService);
  return (picture) => {
    if (picture === null || typeof picture === 'string') return of(picture);
    const known = uploaded.get(picture);
    if (known) return of(known);
    return from(demandPicture(picture.file)).pipe(
      switchMap(() => uploads.uploadImage(picture.file)),
      map(({ fileName }) => fileName),
      tap((fileName) => uploaded.set(picture, fileName)),
    );
  };
}
