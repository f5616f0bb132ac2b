import { InjectionToken, signal } from '@angular/core';

/** The progress of the running upload, from 0 to 1. Undefined if there is none. */
export const UploadProgress = new InjectionToken('UploadProgress', {
  providedIn: 'root',
  factory: () => signal<number | undefined>(undefined),
});
