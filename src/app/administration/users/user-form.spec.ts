/*
 * Tests the way of a staff user from the server's format through the form's values to the save
 * request. It covers the two places where stored values have several formats: the expiry date and
 * the record views.
 */
import { dayText, today } from '../../shared/dates/days';
import { employeeRecord } from './employee-record';
import type { ListedEmployee } from './employee.model';
import { userRequest, userValues } from './user-form';

/**
 * The cast allows a test to give only the fields that matter to it.
 */
const loaded = (more: Partial<ListedEmployee>) =>
  employeeRecord({ userId: 7, userName: 'ines', security: [], ...more } as ListedEmployee);

describe('the form for a staff user', () => {
  // The three cases are no expiry, an account whose last day is today, and one that ended in the
  // past.
  test.each([
    ['0000-00-00', null, 0],
    [dayText(today()), dayText(today()), 0],
    ['2020-05-12', '2020-05-12', 1],
  ])('keeps the expiry date %s', async (expiration, expires, expired) => {
    const user = loaded({ expiration });
    expect(await userRequest(userValues(user), [], user)).toMatchObject({ expires, expired, password: null });
  });

  // The stored default view is 9 in each case. It remains for [4, 9], but becomes null for [4, 5]
  // and for no views.
  test.each([
    ['[null]', [], null],
    ['["4,9"]', [4, 9], 9],
    [['4', 5], [4, 5], null],
  ])('with the views %j, allows only these as default view', (lnkcustomerrecordviewId, chosen, byDefault) => {
    expect(userValues(loaded({ lnkcustomerrecordviewId, defaultcustomerrecordviewId: 9 }))).toMatchObject({
      lnkcustomerrecordviewId: chosen,
      lnkdefaultcustomerrecordviewId: byDefault,
    });
  });
});
