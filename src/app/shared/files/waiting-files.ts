import { inject, Injectable } from '@angular/core';
import { finalize, from, type Observable, share, switchMap, throwError, throwIfEmpty } from 'rxjs';

import { NoAnswer } from '../../core/notices/failure-text';
import { type UploadReply, UploadService } from '../../core/requests/upload.service';
import { filesDatabase } from '../../core/stored-input/preferences';

const mark = 'waiting:';

/** Whether a value is the key of a file that isn't uploaded yet. */
export const isWaiting = (value: unknown): value is string => typeof value === 'string' && value.startsWith(mark);

/** The name that the user gave the file. */
export const waitingName = (value: string): string => value.slice(value.indexOf('/') + 1);

/**
 * Files that the user has chosen, perhaps while offline, and that aren't uploaded yet. They are stored in IndexedDB and survive
 * a reload, like the form input that they belong to. In that input, a key takes the place of the file name. Never send such a
 * key: replace it with the result of `upload`.
 */
@Injectable({ providedIn: 'root' })
export class WaitingFiles {
  readonly #uploads = inject(UploadService);
  /** Each file by its key. The promise resolves when the file is stored in the database (or can't be stored). */
  readonly #files = new Map<string, Promise<File | undefined>>();
  readonly #underWay = new Map<string, Observable<UploadReply>>();

  keep(file: File): string {
    const value = `${mark}${Date.now()}/${file.name}`;
    const stored = inDatabase((files) => files.put(file, value)).catch(console.error);
    const kept = stored.then(() => file);
    this.#files.set(value, kept);
    return value;
  }

  /** Gives the same `File` object each time, so that it is uploaded only once. */
  find(value: string): Promise<File | undefined> {
    const file =
      this.#files.get(value) ?? inDatabase<File | undefined>((files) => files.get(value)).catch(() => undefined);
    this.#files.set(value, file);
    return file;
  }

  /** Uploads the file. Calls during a running upload share its result. */
  upload(value: string): Observable<UploadReply> {
    const underWay = this.#underWay.get(value);
    if (underWay) return underWay;
    const upload = from(this.find(value)).pipe(
      switchMap((file) =>
        file
          ? this.#uploads.uploadBeside(file)
          : throwError(() => `"${waitingName(value)}" is no longer on this device. Please choose the file again.`),
      ),
      throwIfEmpty(() => new NoAnswer()),
      finalize(() => this.#underWay.delete(value)),
      share(),
    );
    this.#underWay.set(value, upload);
    return upload;
  }

  /** Deletes the file from the device, after the upload or when the user has removed it. */
  forget(value: string): void {
    this.#files.delete(value);
    inDatabase((files) => files.delete(value)).catch(console.error);
  }
}

async function inDatabase<T>(act: (files: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const opening = indexedDB.open(filesDatabase());
  opening.onupgradeneeded = () => opening.result.createObjectStore('files');
  await new Promise((resolve, reject) => {
    opening.onsuccess = resolve;
    opening.onerror = () => reject(opening.error!);
  });
  const change = opening.result.transaction('files', 'readwrite');
  const request = act(change.objectStore('files'));
  opening.result.close();
  return new Promise((resolve, reject) => {
    change.oncomplete = () => resolve(request.result);
    change.onabort = () => reject(change.error!);
  });
}
