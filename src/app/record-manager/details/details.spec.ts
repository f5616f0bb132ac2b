/*
 * Checks the request built by detailsUpdate for stays and contacts, without a server or a
 * component. A shared helper builds the stored data and the form values from plain objects, so
 * each case names only what differs. The cases cover rooms and dates of a stay, cleared and absent
 * fields, the date of birth, and the period of a contact.
 */
import { DateTime } from 'luxon';

import { recordKey } from '../../records/open-record.model';
import { formValues } from '../../records/record-form/record-form';
import { detailsUpdate } from './details-update';

describe('the request that saves the details', () => {
  // Entered values are laid over the stored ones, as if the user had edited a loaded form. The
  // label's value is 0, which shows that a zero is sent and not taken for empty. Tag 6 is offered
  // but has no value.
  const edit = (kind: 'stay' | 'contact', data: object, entered: object = {}) =>
    detailsUpdate({
      record: recordKey(kind, 42),
      data: { GuestMasterId: 7, ...data },
      values: formValues({ ...data, ...entered }),
      labels: [{ tagId: 5, tagValueTypeId: 3, isguestinstance: 1, valueint: 0 }],
      availableTagIds: [5, 6],
    });

  it('contains the stay, its former and its new room, and its dates', () => {
    // The period crosses the end of a month: from 31 October to 2 November makes 2 nights.
    const stay = {
      customerGuestInstanceId: 42,
      customerTabletid: 3,
      SessionStartDate: '2026-10-31',
      SessionEndDate: '2026-11-02',
    };
    expect(edit('stay', stay, { customerTabletid: 4 })).toMatchObject({
      guestId: 42,
      guestMasterId: null,
      customerTabletId: 4,
      originalCustomerTabletId: 3,
      arrivalDate: '2026-10-31',
      departureDate: '2026-11-02',
      lengthOfStay: 2,
      availableTagIds: [5, 6],
      labels: [
        {
          tag: { tagId: 5, tagInstance: 1, tagValueTypeId: 3 },
          guestList: [{ guestmasterId: 7, guestId: 42, value: 0 }],
        },
      ],
    });
  });

  it('contains a cleared field as an empty text, and no fields that the record never had', () => {
    const sent = edit('contact', { firstName: 'Ann', email: 'ann@example.test' }, { email: '', city_home: 'Oslo' });
    expect(sent).toMatchObject({ firstName: 'Ann', email: '', city_home: 'Oslo' });
    // Writing to JSON drops members that are undefined, so this checks the names that would really
    // be sent.
    const members = Object.keys(JSON.parse(JSON.stringify(sent)) as object);
    for (const name of ['statusflag', 'guestName', 'middleName', 'unbrandedConcierge', 'customerTabletId', 'asLoaded'])
      expect(members).not.toContain(name);
  });

  it('contains the date of birth with its time, whether it was edited or not', () => {
    const stored = { dateOfBirth: '1980-05-01T12:00:00+00:00' };
    expect(edit('contact', stored).dateOfBirth).toBe(stored.dateOfBirth);
    // The pattern stops after the seconds and leaves the offset open, while the unedited date must
    // come back exactly as stored.
    expect(edit('contact', stored, { dateOfBirth: '1981-06-02' }).dateOfBirth).toMatch(/^1981-06-02T12:00:00/);
  });

  it('contains the contact, with today as its period', () => {
    // The same day as arrival and departure gives a length of 0 nights.
    const today = DateTime.local().toISODate();
    expect(edit('contact', { firstName: 'Ann' })).toMatchObject({
      guestId: null,
      guestMasterId: 42,
      firstName: 'Ann',
      arrivalDate: today,
      departureDate: today,
      lengthOfStay: 0,
    });
  });
});
