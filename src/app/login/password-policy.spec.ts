/*
 * Tests the generated patterns at their limits and with the defaults for a customer without a
 * policy.
 */
import { passwordRule } from './password-policy';

const policy = (complexity: number, length: number) => [
  { key: 'PASSWORD.COMPLEXITY', value: complexity },
  { key: 'PASSWORD.LENGTH', value: length },
];

describe('passwordRule', () => {
  // The long passwords consist of one digit plus 27 or 28 letters, which gives 28 characters, just
  // accepted, and 29, just refused.
  it.each([
    ['accepts a letter and a digit', policy(1, 8), 'abcdefg1', true],
    ['refuses special characters if it is the simple rule', policy(1, 8), 'abcdefg1!', false],
    ['accepts 28 characters', policy(1, 8), `1${'a'.repeat(27)}`, true],
    ['refuses 29 characters', policy(1, 8), `1${'a'.repeat(28)}`, false],
    ['accepts all four kinds of characters', policy(2, 8), 'Abcdef1!', true],
    ['refuses only three kinds of characters', policy(2, 8), 'Abcdefg1', false],
    ['accepts six characters if the customer has no policy', [], 'abcde1', true],
    ['refuses five characters if the customer has no policy', [], 'abcd1', false],
  ])('the password rule %s', (_what, entries, password, accepted) => {
    // The assertion is valid because these cases use level 1 or 2, or an empty policy, which
    // counts as level 1.
    expect(passwordRule(entries).newPassPattern!.test(password)).toBe(accepted);
  });

  it('returns no rule for an unknown complexity level', () => {
    // `toEqual` ignores undefined properties, so this checks that no pattern is set.
    expect(passwordRule(policy(3, 8))).toEqual({ passwordStrengthHint: '' });
  });
});
