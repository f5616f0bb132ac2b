/*
 * Turns a customer's policy entries into a pattern for new passwords and a hint that explains it.
 */
import type { PasswordPolicyEntry } from '../core/users.service';

export interface PasswordRule {
  /** Undefined if the customer has no password rule, or one that the console doesn't know. */
  newPassPattern?: RegExp;
  passwordStrengthHint: string;
}

/**
 * The upper limit in both patterns; the hints mention only the minimum.
 */
const longest = 28;

export function passwordRule(policy: PasswordPolicyEntry[]): PasswordRule {
  // `missing` applies if the entry is absent or its value is null, but a value of 0 is kept. An
  // empty policy thus means level 1 with 6 characters.
  const setting = (key: string, missing: number) => Number(policy.find((entry) => entry.key === key)?.value ?? missing);
  const passLength = setting('PASSWORD.LENGTH', 6);
  switch (setting('PASSWORD.COMPLEXITY', 1)) {
    // The lookaheads demand a letter and a digit, and the character class permits nothing else, so
    // 'abcdefg1!' fails.
    case 1:
      return {
        newPassPattern: new RegExp(`^(?=.*[A-Za-z])(?=.*\\d)[A-Za-z\\d]{${passLength},${longest}}$`),
        passwordStrengthHint: `At least one letter and one number, Minimum ${passLength} characters.`,
      };
    case 2:
      return {
        newPassPattern: new RegExp(
          `^(?=.*[a-z])(?=.*[A-Z])(?=.*\\d)(?=.*[@#$!%*?&])[A-Za-z\\d@#$!%*?&]{${passLength},${longest}}$`,
        ),
        passwordStrengthHint: `At least one uppercase letter, one lowercase letter, one number and one special character, Minimum ${passLength} characters.`,
      };
    default:
      return { passwordStrengthHint: '' };
  }
}
