import { DateTime } from 'luxon';

import type { LabelValue } from '../../labels/label.model';
import { type RecordData, recordKey } from '../../records/open-record.model';
import { formValues } from '../../records/record-form/record-form';
import { DetailsDraft } from './details-draft';
import { detailsUpdate } from './details-update';

describe('what saving the details sends', () => {
  const edit = (kind: 'stay' | 'contact', data: object) =>
    detailsUpdate({
      record: recordKey(kind, 42),
      data: { GuestMasterId: 7, ...data },
      values: formValues(data),
      originalRoom: 3,
      labels: [{ tagId: 5, tagValueTypeId: 3, isguestinstance: 1, valueint: 0 }],
      availableTagIds: [5, 6],
      clashes: { lastName: 'Bell' },
    });

  it('names a stay, its rooms before and after, and its period', () => {
    const stay = {
      customerGuestInstanceId: 42,
      customerTabletid: 4,
      SessionStartDate: '2026-10-31',
      SessionEndDate: '2026-11-02',
    };
    expect(edit('stay', stay)).toMatchObject({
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
  const opened = (data: RecordData, additionalFields: LabelValue[] = []) => {
    const draft = new DetailsDraft();
    draft.take({ data, additionalFields, online: false });
    return draft;
  };

  it.each([
    ['changes what the user has left alone', 'Bell', 'Bell', 'Berry', 'Berry', {}],
    ['leaves what the user has entered', 'Bell', 'Brown', 'Bell', 'Brown', {}],
    ['clashes where both have changed a field', 'Bell', 'Brown', 'Berry', 'Brown', { lastName: 'Bell' }],
    ['agrees with what the user has entered', 'Bell', 'Berry', 'Berry', 'Berry', {}],
    ['empties a field', 'Bell', 'Bell', null, null, {}],
  ])('%s', (_what, stored, entered, newer, shown, clashes) => {
    const named = (lastName: string | null) => ({ lastName: lastName!, asLoaded: { lastName } });
    const draft = opened(named(stored));
    draft.form.patchValue({ lastName: entered });
    draft.take({ data: named(newer), online: false });
    expect([draft.form.value.lastName, draft.clashes()]).toEqual([shown, clashes]);
    draft.take({ data: named(newer), online: false });
    expect(draft.clashes()).toEqual(clashes);
    draft.takeStored();
    expect([draft.form.value.lastName, draft.clashes()]).toEqual([Object.keys(clashes).length ? newer : shown, {}]);
  });

  it('brings its label values beside those that the user has changed', () => {
    const stored = [
      { tagId: 1, valuestring: 'old' },
      { tagId: 2, valuebool: 1 },
      { tagId: 3, valuedate: '2026-03-08' },
      { tagId: 9, valueint: 1 },
    ];
    const typed = { tagId: 1, valuestring: 'typed' };
    const none = { tagId: 5, valueint: 0 };
    const others = [
      { tagId: 3, valuedate: '2026-03-09' },
      { tagId: 4, valuelist: 8 },
      { tagId: 9, valueint: 2 },
    ];
    const draft = opened({ asLoaded: { 'label 1': stored[0] } }, stored);
    draft.availableLabels = [1, 2, 3, 4, 5];
    draft.additionalFieldValues = [typed, { tagId: 3, valuedate: '2026-03-08T12:00:00-05:00' }, none];
    const newer = { tagId: 1, valuestring: 'newer' };
    draft.take({ data: { asLoaded: {} }, additionalFields: [newer, stored[1]!, ...others], online: false });
    expect(draft.objLabels()).toEqual([typed, ...others, none]);
    expect(draft.clashes()).toEqual({ 'label 1': stored[0] });
    draft.additionalFieldValues = draft.objLabels();
    draft.takeStored();
    expect(draft.objLabels()).toEqual([...others, none, newer]);
  });
});
