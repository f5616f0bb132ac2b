import { Pipe, type PipeTransform } from '@angular/core';
import { DateTime } from 'luxon';

/** A stored moment on the user's own clock, in a format of Luxon. Angular's own pipe would come with the very first load. */
@Pipe({ name: 'moment' })
export class MomentPipe implements PipeTransform {
  transform(stored: string | null | undefined, format: string): string {
    const moment = DateTime.fromISO(stored ?? '');
    return moment.isValid ? moment.toFormat(format) : '';
  }
}
