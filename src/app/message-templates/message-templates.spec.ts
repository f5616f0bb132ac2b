/*
 * Tests how a stored message is offered, edited, checked, saved and described. The first group
 * passes small lists to the functions for choices and compares the resulting ids. The second group
 * turns partial stored messages into a filled form through `opened`, then checks the form's
 * validity, the request for saving, the error text or the sentence about the schedule. Most cases
 * are tables, in which each row changes only the fields that matter to it.
 */
import type { CustomerMessage } from '../guest-messages/stored-message.model';
import { messageForm } from './form/message-controls';
import { failedCheck, formValues, saveForm } from './form/message-shapes';
import { scheduleWords } from './form/schedule-words';
import { filterRecipients, offeredChannels } from './message-choices';

const settings = (config: Record<string, unknown> = {}) => ({
  // A missing key gives null, as `CustomerSettings` requires for a setting that isn't set.
  check: (key: string) => config[key] ?? null,
  guestWord: 'Resident',
  roomWord: 'Unit',
});

describe('the choices of a stored message', () => {
  const channels = Array.from({ length: 12 }, (_, index) => ({
    refNotificationTypeId: index + 1,
    refNotificationTypeDescription: '',
  }));

  // Only channel 12 disappears when fax is off, whether the setting is missing or '0'. In the last
  // row fax is on, so 12 returns, but the guest chat is off, which removes 1, 4, 6, 7, 10 and 11.
  it.each([
    [{}, '1,2,3,4,5,6,7,8,9,10,11'],
    [{ UI_ENABLEFAX: '0', SETTINGS_GUESTCHAT: 1 }, '1,2,3,4,5,6,7,8,9,10,11'],
    [{ UI_ENABLEFAX: 1, SETTINGS_GUESTCHAT: 0 }, '2,3,5,8,9,12'],
  ])('with the settings %j, offers the channels %s', (config, wanted) => {
    const offered = offeredChannels(channels, settings(config));
    expect(offered.map((way) => way.refNotificationTypeId).join()).toBe(wanted);
  });

  it('offers a label as a recipient only if its value contains an address for the channel', () => {
    // User 0 must not appear in any list. The other two are given in reverse order, so that the
    // expected `u8,u7` proves the sorting by title: "Ann (ann1)" comes before "zed".
    const users = [
      { userId: 7, userName: 'zed' },
      { userId: 0, userName: 'system' },
      { userId: 8, firstname: 'Ann', userName: 'ann1' },
    ];
    // Owner belongs among the copies, Desk among the faxes, and Note in no list because of its
    // value type. Owner is in two modules, so it gives `t1` for module 1, then `d1` and `t1` for
    // module 3.
    const labels = [
      { tagId: 1, tagName: 'Owner', moduleId: [1, 3], tagValueTypeId: 6 },
      { tagId: 2, tagName: 'Desk', moduleId: [1], tagValueTypeId: 7 },
      { tagId: 3, tagName: 'Note', moduleId: [1], tagValueTypeId: 2 },
    ];
    const lists = filterRecipients(users, labels, settings({ UI_GUESTMANAGER_PHONE3: 1 }));
    expect(Object.values(lists).map((list) => list.map(({ value }) => value).join())).toEqual([
      'c-1,p1,c0,c3,u8,u7,t2,t1,d1,t1',
      'u8,u7,t1,d1,t1',
      'u8,u7,t2',
    ]);
    // Staff options have no module, so their titles appear here, while label options show the
    // customer's own words for the modules.
    expect(lists.ccbccRecipients.map(({ title, module }) => module ?? title).join()).toBe(
      'Ann (ann1),zed,Residents,Unit,Unit',
    );
  });
});

describe('the form of a stored message', () => {
  // The fields that `opened` fills in for each case, unless the case sets them itself.
  const least = { Description: 'Hello', refCustomerMessageTypeId: 1, refNotificationTypeId: 1, messageStatus: 1 };
  // Takes the same path as a loaded message: `formValues` converts the stored fields, and the form
  // receives the result.
  function opened(message: Partial<CustomerMessage>) {
    const form = messageForm();
    form.patchValue(formValues({ ...least, ...message }) as object);
    return form;
  }

  it('saves each recipient once, even without the lists of choices, and can return to the default sender', () => {
    // `t5` occurs twice but must be saved once. `d5` has the same id and still counts as a
    // recipient of its own.
    const stored = {
      messageRecipients: ['c0', 'c-1', 'p1', 'd5', 't5', 't5'],
      messageCC: ['u7'],
      emailFromType: 'user',
      emailFromId: '7',
      rateCodeList: [4, 9],
      rateCodeFilterType: 1,
      eventTime: '2030-03-01',
      refScheduledDayId: 2,
      isTag: '1' as const,
    };
    const form = opened(stored);
    // The form holds the sender's type and id in one field. Emptying it must reset both stored
    // fields to null, which the last assertion checks.
    expect(form.value.emailFrom).toBe('user:7');
    form.patchValue({ emailFrom: '' });
    const saved = saveForm(stored, form.getRawValue(), [], []);
    // The values are joined in the order in which the properties were created, so reordering them
    // in `saveForm` would break this assertion. The third number is 1 for a recipient and 2 for a
    // copy, and only the deal has a fourth.
    expect(saved.recipientList.map((recipient) => Object.values(recipient).join())).toEqual([
      '0,guest,1',
      '-1,lastsender,1',
      '1,payee,1',
      '5,tag,1,1',
      '5,tag,1',
      '7,user,2',
    ]);
    expect(saved).toMatchObject({
      emailFromType: null,
      emailFromId: null,
      eventTime: '2030-03-01',
      refScheduledDayId: 2,
      isTag: '1',
      rateCodeList: [
        { rateCodeId: 4, part: 1 },
        { rateCodeId: 9, part: 1 },
      ],
    });
  });

  // With operator 5, the upper limit must be greater than the lower one: 3 to 4 is valid, 3 to 3
  // isn't. The last two rows keep the missing upper limit but are valid, because the message isn't
  // automatic or has another type.
  const between = { isAutomaticMessage: 1, numberNightsOperatorId: 5, numberNightsFilter: 3 };
  it.each([
    [{ ...between, numberNightsFilterMax: 4 }, true],
    [{ ...between, numberNightsFilterMax: 3 }, false],
    [{ isAutomaticMessage: 1, numberNightsOperatorId: 0 }, false],
    [{ ...between, isAutomaticMessage: 0 }, true],
    [{ ...between, refCustomerMessageTypeId: 3 }, true],
  ])('validates only visible fields: with %j, the form is valid: %s', (message, isValid) =>
    expect(opened(message).valid).toBe(isValid),
  );

  // The placeholder is an error only in an automatic message, so the second row expects an empty
  // text. In the third, two opened brackets face a single closed one.
  it.each([
    [{ isAutomaticMessage: 1, conciergeText: '[MANUAL]' }, /^\[Manual\]/],
    [{ conciergeText: '[MANUAL]' }, /^$/],
    [{ tagFilterLines: { labels: [{ numberOpenBrackets: 2, numberCloseBrackets: 1 }] } }, /brackets/],
  ])('with %j, the error text matches %s', (message, objection) =>
    expect(failedCheck(opened(message).getRawValue())).toMatch(objection),
  );

  // A recipient and a text are needed in every case about dates, as otherwise the sentence would
  // complain about their absence instead.
  const written = { messageRecipients: ['c0'], emailText: '<p>Hello</p>' };
  const arrival = { ...written, isAutomaticMessage: 1, refIntervalId: 1, refScheduledDayId: 1 };
  // A fixed date replaces the scheduled day. It lies in 2100, so that the test doesn't start to
  // fail once the date has passed.
  const event = { ...arrival, refScheduledDayId: null, eventTime: '2100-03-05' };
  // A negative offset counts back from the start day. Type 1 stands for days and type 2 for weeks,
  // as the expected sentences show.
  const twoBefore = { startDateOffset: -2, startDateOffsetTypeId: 1 };
  const oneWeekAfter = { startDateOffset: 1, startDateOffsetTypeId: 2 };
  // Later spreads win, so a row can combine these parts and still override one field. With the end
  // day set to 1 and a start one week after arrival, the end comes before the start.
  const untilDeparture = { refIntervalId: 2, fixedEndDate: 1, refScheduledDayIdEnd: 2 };
  it.each([
    [arrival, 'Goes out once on Arrival after 09:00 AM. It is sent only after the check-in.'],
    [
      { ...arrival, ...twoBefore, messageTimeStart: '09:00 AM' },
      "Goes out once 2 days before Arrival after 09:00 AM. If it can't go out that day, it comes the next day. Who books after that day doesn't get it.",
    ],
    [{ ...arrival, ...twoBefore, refIntervalId: 2 }, /until the departure after 09:00 AM\.$/],
    [{ ...arrival, ...twoBefore, refScheduledDayId: 2 }, /before Departure after 09:00 AM\.$/],
    [
      { ...event, ...oneWeekAfter },
      'Goes out once 1 week after 03/05/2100 after 09:00 AM. It goes to guests whose stay includes that day.',
    ],
    [{ ...arrival, ...untilDeparture }, 'Goes out daily from Arrival until Departure after 09:00 AM.'],
    [{ ...arrival, refIntervalId: 2 }, 'Goes out daily from Arrival until the departure after 09:00 AM.'],
    [{ ...event, refIntervalId: 2, eventEndTime: '2100-03-07' }, /daily from 03\/05\/2100 until 03\/07\/2100/],
    [
      { ...arrival, ...oneWeekAfter, refIntervalId: 2, refScheduledDayId: 2 },
      /^The message is never sent. It starts after/,
    ],
    [
      { ...arrival, timeframeEndDate: '2100-01-01' },
      'Goes out once on Arrival after 09:00 AM. It is sent only after the check-in. Active until 01/01/2100.',
    ],
    [{ ...arrival, timeframeEndDate: '2020-01-01' }, 'The message is never sent. It was active until 01/01/2020.'],
    [{ ...event, timeframeEndDate: '2100-03-04' }, "The message is never sent. It isn't active on 03/05/2100."],
    [{ ...event, eventTime: '2020-01-01' }, 'The message is never sent. 01/01/2020 is in the past.'],
    [
      { ...arrival, ...oneWeekAfter, ...untilDeparture, refScheduledDayIdEnd: 1 },
      'The message is never sent. Its end date is before its start date.',
    ],
    [{ ...arrival, ...twoBefore, refScheduledDayId: 3 }, /^The message is never sent. .* before the booking/],
    [{ ...arrival, refScheduledDayId: null }, /^The message has no date/],
    [{ ...arrival, messageRecipients: [] }, /Nobody gets/],
    [{ ...arrival, emailText: '<p>&nbsp;</p>' }, /no text/],
    [{ ...arrival, refNotificationTypeId: 2 }, /no text/],
    [{ ...arrival, messageStatus: 0 }, /"Disabled"/],
  ])('describes the schedule of %j as %s', (message: Partial<CustomerMessage>, words) => {
    const values = opened(message).getRawValue();
    // The keys are an "s" followed by the id of the scheduled day, so day 1 is found under `s1`.
    const names = new Map([
      ['s1', 'Arrival'],
      ['s2', 'Departure'],
      ['s3', 'Booking'],
    ]);
    const { sentence, never } = scheduleWords(values, {
      startDay: names.get(values.startAnchor),
      endDay: names.get(values.endAnchor),
      interval: ['Once', 'Daily'][values.refIntervalId! - 1],
    });
    // A string only has to occur in the sentence, whereas a pattern may also fix its start or end.
    expect(sentence).toMatch(words);
    // `never` must also be true for unfinished or disabled messages, not only for those whose
    // dates rule out sending.
    expect(never).toBe(!sentence.startsWith('Goes out'));
  });
});
