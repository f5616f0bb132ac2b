import { DateTime } from 'luxon';

import { recordKey } from '../../records/open-record.model';
import { formValues } from '../../records/record-form/record-form';
import { detailsUpdate } from './details-update';
import { newerLabels, newerValues } from './newer-version';

describe('what saving the details sends', () => {
  const edit = (kind: 'stay' | 'contact', data: object) =>
    detailsUpdate({
      record: recordKey(kind, 42),
      data: { GuestMasterId: 7, ...data },
      values: formValues(data),
      originalRoom: 3,
      labels: [{ tagId: 5, tagValueTypeId: 3, isguestinstance: 1, valueint: 0 }],
      availableTagIds: [5, 6],
    });

  it('names a stay, its rooms before and after, and its period', () => {
    const stay = { customerGuestInstanceId: 42, customerTabletid: 4, SessionStartDate: '2026-10-31', SessionEndDate: '2026-11-02' };
    expect(edit('stay', stay)).toMatchObject({
      guestId: 42,
      guestMasterId: null,
      customerTabletId: 4,
      originalCustomerTabletId: 3,
      arrivalDate: '2026-10-31',
      departureDate: '2026-11-02',
      lengthOfStay: 2,
      availableTagIds: [5, 6],
      labels: [{ tag: { tagId: 5, tagInstance: 1, tagValueTypeId: 3 }, guestList: [{ guestmasterId: 7, guestId: 42, value: 0 }] }],
    });
  });

  it('names a contact, with today as its period', () => {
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

describe('a version that a colleague has saved', () => {
  it.each([
    ['changes what the user has left alone', 'Bell', 'Bell', 'Berry', 'Berry', []],
    ['leaves what the user has entered', 'Bell', 'Brown', 'Bell', undefined, []],
    ['clashes where both have changed a field', 'Bell', 'Brown', 'Berry', undefined, ['lastName']],
    ['agrees with what the user has entered', 'Bell', 'Berry', 'Berry', undefined, []],
    ['empties a field', 'Bell', 'Bell', null, null, []],
  ])('%s', (_what, stored, entered, newer, taken, clashes) => {
    const named = (lastName: string | null) => formValues({ lastName: lastName as string });
    const found = newerValues(named(stored), named(entered), named(newer));
    expect([found.taken.lastName, found.clashes]).toEqual([taken, clashes]);
  });

  it('brings its label values beside those that the user has changed', () => {
    const stored = [
      { tagId: 1, valuestring: 'old' },
      { tagId: 2, valuebool: 1 },
      { tagId: 3, valuedate: '2026-03-08' },
      { tagId: 9, valueint: 1 },
    ];
    const entered = [
      { tagId: 1, valuestring: 'typed' },
      { tagId: 3, valuedate: '2026-03-08T12:00:00-05:00' },
    ];
    const newer = [...stored.slice(0, 2), { tagId: 3, valuedate: '2026-03-09' }, { tagId: 4, valuelist: 8 }, { tagId: 9, valueint: 2 }];
    expect(newerLabels(stored, entered, newer, [1, 2, 3, 4])).toEqual([
      { tagId: 1, valuestring: 'typed' },
      { tagId: 3, valuedate: '2026-03-09' },
      { tagId: 4, valuelist: 8 },
      { tagId: 9, valueint: 2 },
    ]);
  });
});
