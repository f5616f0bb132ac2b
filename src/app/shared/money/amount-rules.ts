import type { ValidatorFn } from '@angular/forms';

import { writtenAmount } from './written-amount.model';

/** For a field that looks for an amount, however people write it. */
export const writtenAmountFormat: ValidatorFn = ({ value }) =>
  Number.isFinite(writtenAmount(String(value ?? ''))) ? null : { amount: 'Enter an amount, such as 1,200' };

/** For a field that takes an amount: an optional minus sign, and so many decimals at most. */
export function amountFormat(decimals = 2): ValidatorFn {
  const format = new RegExp(`^-?(\\d{1,9}(\\.\\d{0,${decimals}})?|\\.\\d{1,${decimals}})$`);
  return ({ value }) => {
    const text = String(value ?? '').trim();
    return !text || format.test(text) ? null : { amount: `Format must be #.${'#'.repeat(decimals)}` };
  };
}
