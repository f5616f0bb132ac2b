import { InjectionToken, signal } from '@angular/core';

/** How much of the running upload has left, from 0 to 1; nothing when none runs. */
export const UploadProgress = new InjectionToken('UploadProgress', {
  providedIn: 'root',
  factory: () => signal<number | undefined>(undefined),
});
