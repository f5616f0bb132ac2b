import { HttpErrorResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { failureText } from '../core/notices/failure-text';

/** The error text below the field for the one-time code. */
export const codeFailure = (failure: unknown): string => {
  const text = failureText(failure);
  return text === 'Code rejected' ? 'This code is wrong. Please check it, or ask for a new code.' : text;
};

/** The same before signing in. If the sign-in has expired, the user returns to the password page, which shows the reason. */
export function injectCodeFailure(): typeof codeFailure {
  const router = inject(Router);
  return (failure) => {
    const isOver =
      failure instanceof HttpErrorResponse && failure.status === 401 && failureText(failure) !== 'Code rejected';
    if (isOver) void router.navigate(['/login'], { queryParams: { error: failureText(failure) } });
    return codeFailure(failure);
  };
}
