import type { TwoFactorOptions } from '../core/session/session.model';

/** The two-factor options to store. They contain only the address at which the user has received a code. */
export const confirmedOptions = (tfaPreference: number, to: string): TwoFactorOptions => ({
  tfaPreference,
  tfaPhone: tfaPreference === 1 ? to : null,
  tfaEmail: tfaPreference === 2 ? to : null,
});
