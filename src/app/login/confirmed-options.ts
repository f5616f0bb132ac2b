import type { TwoFactorOptions } from '../core/session.model';

/** The options to store: only the address that the code really went to. */
export const confirmedOptions = (tfaPreference: number, to: string): TwoFactorOptions => ({
  tfaPreference,
  tfaPhone: tfaPreference === 1 ? to : null,
  tfaEmail: tfaPreference === 2 ? to : null,
});
