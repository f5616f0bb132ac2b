/*
 * Checks how form values, a copied stay and labels are merged into the request for a new record.
 * The builders are called directly with plain objects, and nothing is sent. Copies pass through
 * `formValues` first, so that unedited fields equal those of the copy.
 */
import { formValues, recordForm } from '../record-form/record-form';
import { forAnother, newRecord } from './new-record-request';

/**
 * `value` is spread last, so each case adds the one value member that its label type uses.
 */
const label = (tagId: number, tagValueTypeId: number, value: object) => ({
  tagId,
  tagValueTypeId,
  isguestinstance: 1,
  ...value,
});

it('sends dates without a time, and the other fields of a copied stay except its id', () => {
  // The id occurs in two spellings, and both must become null, or the copy's 42 would be sent
  // along.
  const copied = {
    customerGuestInstanceId: 42,
    customerguestinstanceId: 42,
    GuestMasterId: 7,
    rateCode: 'BAR',
    lastName: 'Bell',
  };
  // Noon at +13:00 is still 30 April in UTC. The expected 1 May shows that the written day counts.
  const values = formValues({
    ...copied,
    lastName: 'Berry',
    dateOfBirth: '1980-05-01T12:00:00+13:00',
    SessionStartDate: '2028-02-28',
    SessionEndDate: '2028-03-01',
    contactTypes: '1,3',
  });
  expect(newRecord(values, copied, [])).toMatchObject({
    customerGuestInstanceId: null,
    customerguestinstanceId: null,
    guestMasterId: 7,
    rateCode: 'BAR',
    lastName: 'Berry',
    dateOfBirth: '1980-05-01T00:00:00.000Z',
    SessionStartDate: '2028-02-28',
    SessionEndDate: '2028-03-01',
    contactType: [1, 3],
  });
});

it('leaves out personal data of the first guest when a copied stay is for another person', () => {
  const copied = {
    customerGuestInstanceId: 42,
    GuestMasterId: 7,
    firstName: 'Ann',
    lastName: 'Bell',
    rateCode: 'BAR',
    activeStatus: 0,
    defaultNotificationTypeId: 3,
    email: 'ann@example.com',
    MobilePhone: '+1 555 1',
    loyaltyStatusDescription: 'Gold',
    ccdigits: '1111',
  };
  // Only the first name and the phone number differ from the copy. The unchanged email must go,
  // but the unchanged last name stays.
  const values = { ...formValues(copied), firstName: 'Bo', MobilePhone: '+1 555 2' };
  const sent = newRecord(...forAnother(values, copied), []);
  expect(sent).toMatchObject({ firstName: 'Bo', lastName: 'Bell', MobilePhone: '+1 555 2', rateCode: 'BAR' });
  const own = ['activeStatus', 'defaultNotificationTypeId', 'email', 'loyaltyStatusDescription', 'ccdigits'];
  expect(Object.keys(sent).filter((name) => [...own, 'GuestMasterId'].includes(name))).toEqual([]);
  // This is checked by value, because `newRecord` still adds the key, with undefined, when the
  // copy has a stay id.
  expect(sent['guestMasterId']).toBeUndefined();
});

it('leaves out empty fields', () => {
  // False is an answer and not an empty field, so `sendMessages` stays.
  const values = { ...recordForm().getRawValue(), firstName: 'Ann', middleName: '', sendMessages: false };
  expect(newRecord(values, {}, [])).toEqual({ firstName: 'Ann', sendMessages: false, labels: [] });
});

// A stored 0 is sent as 0 for a number but as null for a yes/no label. The date pattern leaves the
// offset open, because it depends on the time zone.
it.each([
  ['the number 0', label(3, 3, { valueint: 0 }), 0],
  ['a checked yes/no label', label(3, 1, { valuebool: 1 }), 1],
  ['an unchecked yes/no label as null', label(3, 1, { valuebool: 0 }), null],
  [
    'a date as noon of that day',
    label(3, 8, { valuedate: '2026-03-08' }),
    expect.stringMatching(/^2026-03-08T12:00:00[+-]/),
  ],
  ['a company', label(3, 12, { valuestring: '', valuecompany: 5 }), 5],
])('sends the label value of %s', (_what, value, tagvalue) => {
  const { labels } = newRecord(formValues({}), {}, [value]);
  expect(labels).toEqual([
    { isguestinstance: 1, moduleId: 1, tagId: 3, tagValueTypeId: value.tagValueTypeId, tagvalue },
  ]);
});
