import { Pipe, type PipeTransform } from '@angular/core';

import { shownMoney } from './money.model';

/** `{{ total | money }}`. In a table, give the cell the class `figure`. */
@Pipe({ name: 'money' })
export class MoneyPipe implements PipeTransform {
  readonly transform = shownMoney;
}
