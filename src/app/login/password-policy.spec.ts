import { passwordRule } from './password-policy';

const policy = (complexity: number, length: number) => [
  { key: 'PASSWORD.COMPLEXITY', value: complexity },
  { key: 'PASSWORD.LENGTH', value: length },
];

describe('passwordRule', () => {
  it.each([
    ['a letter and a digit', policy(1, 8), 'abcdefg1', true],
    ['no sign under the simple rule', policy(1, 8), 'abcdefg1!', false],
    ['28 characters', policy(1, 8), `1${'a'.repeat(27)}`, true],
    ['not 29', policy(1, 8), `1${'a'.repeat(28)}`, false],
    ['all four kinds', policy(2, 8), 'Abcdef1!', true],
    ['not three of them', policy(2, 8), 'Abcdefg1', false],
    ['six characters without a policy', [], 'abcde1', true],
    ['not five', [], 'abcd1', false],
  ])('takes %s', (_what, entries, password, accepted) => {
    expect(passwordRule(entries).newPassPattern!.test(password)).toBe(accepted);
  });

  it('has no rule for a complexity it does not know', () => {
    expect(passwordRule(policy(3, 8))).toEqual({ passwordStrengthHint: '' });
  });
});
