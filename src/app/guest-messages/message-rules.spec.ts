/*
 * Checks the rules for who may get a message and for its text, channel and format, by calling
 * plain functions without a component or a server. The first tests cover stored messages, the
 * lists of recipients and the request formats. The block at the end follows a free message from
 * its initial values to a change of channel. `followChannel()` keeps state between calls, so the
 * order of calls matters there.
 */
import { asEmailText, followChannel, messageStart, startChannel } from './custom/message-start';
import { sendTime, sentAttachments } from './message-requests';
import type { CustomMessageData } from './message.model';
import { recipientChoices } from './recipient-choices';
import { fitsAudience, fitsDepartments } from './stored-message.model';

// No audience counts as all types, like code 4. Codes 5 to 7 stand for pairs and aren't sums:
// types 1 and 2 give 5.
it.each([
  [null, [1, 2, 3]],
  [0, [1, 2, 3]],
  [2, [2]],
  [4, [1, 2, 3]],
  [5, [1, 2]],
  [6, [1, 3]],
  [7, [2, 3]],
])('a message with the audience code %s is for these types of stay: %j', (guestinstancetypeId, types) => {
  expect([1, 2, 3].filter((type) => fitsAudience({ guestinstancetypeId }, type))).toEqual(types);
});

it('a message for a department is offered only to its staff', () => {
  // `['']` is what `fitsUser()` passes for a user without departments, because splitting an empty
  // text gives one empty part. The ids are texts here but numbers in the message, and must still
  // match.
  const users = [['3', '8'], ['4'], ['']];
  expect(users.map((own) => fitsDepartments({ departmentIds: [3] }, own))).toEqual([true, false, false]);
  expect(fitsDepartments({ departmentIds: [] }, [''])).toBe(true);
});

it('lists the staff by first name, then the labels that contain an address', () => {
  const { ccbccRecipients } = recipientChoices(
    [
      { userId: 1, firstname: 'ann', lastName: 'Lee', userName: 'alee' },
      { userId: 2, lastName: 'Ng', userName: 'ng' },
      { userId: 3, firstname: ' ', userName: 'desk' },
      { userId: 0, userName: 'system' },
    ],
    [
      { tagId: 5, tagName: 'Owner', moduleId: [3], tagValueTypeId: 6 },
      { tagId: 6, tagName: 'Floor', moduleId: [3], tagValueTypeId: 3 },
    ],
  );
  // The order follows the first name, not the title: a missing name, then a blank one, then 'ann'.
  // That is why 'desk' precedes 'ann Lee'. User 0 and the label 'Floor' are left out.
  expect(ccbccRecipients.map(({ title }) => title)).toEqual([
    ' Ng (ng)',
    'desk',
    'ann Lee (alee)',
    'Deals - Owner',
    'Owner',
  ]);
});

it('formats the time, the attachments and the text for a request', () => {
  expect(sendTime(new Date(2024, 2, 5, 9, 7, 3))).toBe('2024-3-5 9:7:3');
  // An empty list becomes null, but a list whose attachments were all removed becomes an empty
  // list.
  expect([sentAttachments([]), sentAttachments([{ fileName: 'a', action: 'remove' }])]).toEqual([null, []]);
  // `\r\n` must give one break, not two, so the pattern tries it before the single characters.
  expect(asEmailText('a\r\nb\rc\nd', false)).toBe('a<br />b<br />c<br />d');
  expect(asEmailText('<p>a</p>\n<p>b</p>', true)).toBe('<p>a</p><p>b</p>');
});

describe('a free message', () => {
  const both = { email: 'a@example.com', MobilePhone: '555' };
  const journey = {
    type: 'message',
    timestamp: '',
    emailText: 'Old',
    emailRecipients: 'a@x.io, b@x.io',
    emailCCRecipients: '',
  } as const;
  const reply = { journey, replyType: 'message' };

  it.each([
    ['Hi [MANUAL] bye [manual]', 'for $& 5', 'Hi for $& 5 bye [manual]'],
    ['No tag', 'text', 'text'],
    ['Hi [manual]', '', 'Hi [manual]'],
    [null, undefined, ''],
  ])('starts with the template %j and the text %j as %j', (template, message, text) => {
    // The first case would insert '[MANUAL]' for `$&` if the text were passed to `replace`
    // directly instead of through a function. It also shows that only the first placeholder is
    // filled, in upper or lower case.
    expect(messageStart({ guest: {}, message }, template).customMessage).toBe(text);
  });

  it('contains the text and the recipients of the e-mail that it answers', () => {
    expect(messageStart({ guest: {}, ...reply }, 'Template')).toMatchObject({
      customMessage: 'Old',
      recipients: [{ username: 'a@x.io' }, { username: ' b@x.io', messagerecipienttypeId: 1 }],
    });
  });

  it.each([
    ['from the guest', { senderemail: 'Guest@x.io', emailRecipients: 'desk@us.io' }, true, []],
    [
      'from a company',
      { senderemail: 'hr@x.io', emailRecipients: 'Desk@us.io, hr@x.io', emailCCRecipients: 'boss@x.io' },
      false,
      ['hr@x.io', 'boss@x.io'],
    ],
    ['with the guest in copy', { senderemail: 'hr@x.io', emailCCRecipients: 'guest@x.io' }, true, ['hr@x.io']],
    ['that we sent to the guest', { senderemail: 'ann@us.io', toGuest: 1, emailRecipients: 'guest@x.io' }, true, []],
  ])('has the right recipients if it answers an e-mail %s', (_which, mail, toGuest, addresses) => {
    const answered = { ...journey, emailRecipients: null, ...mail };
    const start = messageStart({ guest: { email: 'guest@x.io' }, ...reply, journey: answered }, '', ['desk@us.io', '']);
    expect([start.toGuest, start.recipients.map(({ username }) => username)]).toEqual([toGuest, addresses]);
  });

  it('is sent to the guest, unless it forwards something', () => {
    const starts = [{}, { isForwarded: true }].map((more) => messageStart({ guest: {}, ...more }, ''));
    expect(starts.map(({ toGuest }) => toGuest)).toEqual([true, false]);
  });

  it("removes placeholders from a quoted e-mail, so that the server doesn't fill them in", () => {
    // The three placeholders are written plainly, split by a tag, and with a character reference
    // for the bracket. None may survive, even in a hidden element.
    const emailText = '<i hidden>[report.1] [rep<b></b>ort.2] &#91;report.3]</i>';
    const foreign = { ...journey, emailSubject: '[External] [guest.email]', emailText };
    const { subject, customMessage } = messageStart({ guest: {}, ...reply, journey: foreign }, '');
    expect(subject).toBe('[External] (guest.email)');
    expect(customMessage).toContain('(report.1)');
    expect(customMessage).not.toContain('[');
  });

  it('keeps a typed "<" in the e-mail, and when the channel changes', () => {
    const typed = 'Ask Bo <B1204>\nsoon';
    expect(asEmailText(`<b>Hi</b> ${typed}`, false)).toBe('<b>Hi</b> Ask Bo &lt;B1204><br />soon');
    const inChannel = followChannel('');
    // The first call switches to rich text and escapes the "<". The second switches back and must
    // return exactly what was typed.
    expect(inChannel(typed, true)).toBe('Ask Bo &lt;B1204><br />soon');
    expect(inChannel('Ask Bo &lt;B1204><br />soon', false)).toBe(typed);
  });

  it('quotes a formatted e-mail as plain text in a text message, and restores the format for an e-mail', () => {
    const mail = '<style>p { color: red }</style><p>Hello,</p><p>See <a href="https://x.io/a">this</a><br>Ann</p>';
    const words = 'Hello,\nSee this (https://x.io/a)\nAnn';
    const inChannel = followChannel(mail);
    // The calls build on each other: to plain text, back with the words unedited, which restores
    // the original HTML, then to plain text again with new content.
    expect([inChannel(mail, false), inChannel(words, true), inChannel('<p>New</p>', false)]).toEqual([
      words,
      mail,
      'New',
    ]);
    // The channel was already plain text before this call, so the tags count as typed text and
    // stay.
    expect(inChannel('Their template\n<b>stays</b>', false)).toBe('Their template\n<b>stays</b>');
  });

  // The guest's own channel comes first, then the override, but 4 and 6 are skipped because they
  // need the app. After that an answer is fixed to e-mail, and otherwise the guest's phone and
  // e-mail address decide.
  it.each<[CustomMessageData, unknown, object]>([
    [{ guest: { ...both, defaultNotificationTypeId: 2 }, ...reply }, 3, { id: 2 }],
    [{ guest: { ...both, defaultNotificationTypeId: 4 } }, '3', { id: 3 }],
    [{ guest: both, ...reply }, 6, { id: 3, isFixed: true }],
    [{ guest: both }, null, { id: 5 }],
    [{ guest: { MobilePhone: '555' } }, null, { id: 2 }],
    [{ guest: {} }, null, { id: null }],
  ])('has the right initial channel (case %#)', (data, override, channel) => {
    expect(startChannel(data, override)).toEqual(channel);
  });

  it('is always an e-mail if the answered e-mail has other recipients than the guest', () => {
    // The guest's default of 2 won in the first case above. Here the other recipients are passed
    // as well, and they outrank it.
    const answer = { guest: { ...both, defaultNotificationTypeId: 2 }, ...reply };
    expect(startChannel(answer, 5, messageStart(answer, '').recipients)).toEqual({ id: 3, isFixed: true });
  });
});
