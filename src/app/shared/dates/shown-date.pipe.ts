import { Pipe, type PipeTransform } from '@angular/core';

import { shownDate } from './shown-date.model';

/** `{{ stay.arrival | shownDate }}`, `{{ task.due | shownDate: 'moment' }}`. */
@Pipe({ name: 'shownDate' })
export class ShownDatePipe implements PipeTransform {
  readonly transform = shownDate;
}
