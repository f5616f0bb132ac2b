import type { ValidatorFn } from '@angular/forms';

import { writtenAmount } from './written-amount.model';

/** A validator for a search field that accepts amounts as people write them, such as "$1,200". */
export const writtenAmountFormat: ValidatorFn = ({ value }) =>
  Number.isFinite(writtenAmount(String(value ?? ''))) ? null : { amount: 'Enter an amount, such as 1,200' };

/** A validator for an amount: digits with an optional minus sign and a limited number of decimals. */
export function amountFormat(decimals = 2): ValidatorFn {
  const format = new RegExp(`^-?(\\d{1,9}(\\.\\d{0,${decimals}})?|\\.\\d{1,${decimals}})$`);
  return ({ value }) => {
    const text = String(value ?? '').trim();
    return !text || format.test(text) ? null : { amount: `Format must be #.${'#'.repeat(decimals)}` };
  };
}
