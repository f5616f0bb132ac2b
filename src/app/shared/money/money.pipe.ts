import { Pipe, type PipeTransform } from '@angular/core';

import { shownMoney } from './money.model';

/** `{{ total | money }}`, in a cell of the class `figure`. */
@Pipe({ name: 'money' })
export class MoneyPipe implements PipeTransform {
  readonly transform = shownMoney;
}
