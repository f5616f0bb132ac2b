/*
 * Checks the rules for journey entries that work without a component: how resolved entries are
 * sorted into a request, what happens to their tasks, how entries and e-mails become text, and how
 * names, links and bold openings are recognized. The cases are plain calls with literal input and
 * output, so none of them needs a server or a rendered page. Entries come from one small helper
 * that fills in the required fields.
 */
import { isPictureName } from '../core/requests/upload.service';
import { withLinks } from '../guest-journey-popup/with-links';
import type { JourneyEntry } from '../records/open-record.model';
import { forwardText } from './forward-text';
import { completedEntries, taskRule } from './journey-completion';
import { extractRecipients, fileIcon, mailPreview, preview, withBoldStart } from './journey-entry';

/**
 * The id 7 shows up again in the expected results below. Fields in `more` win over these defaults.
 */
const entry = (type: JourneyEntry['type'], more: Partial<JourneyEntry> = {}): JourneyEntry => ({
  type,
  id: 7,
  timestamp: '',
  ...more,
});

it('sends each type of entry in its own list, and a survey without an id by its answers', () => {
  const responses = [4, 5].map((id) => ({
    customerguestinstanceresponseId: id,
    Description: '',
    responseDescription: '',
  }));
  // The survey with id 8 has answers too, but goes by its id. The other one has the text "null" as
  // its id, so its answers 4 and 5 are sent instead. The log has no list and must leave no trace.
  const entries = [
    entry('order', { parentOrderId: 2 }),
    entry('group', { id: 8, responses }),
    entry('group', { id: 'null', responses }),
    entry('comment'),
    entry('log'),
  ];
  expect(completedEntries(entries, 3)).toEqual({
    guestOrders: [{ orderStatus: 1, userId: 3, parentOrderID: 2, orderId: 7 }],
    responseGroups: [8],
    guestResponses: [4, 5],
    guestComments: [7],
    guestSubjects: [],
  });
});

// An order with a task asks if the task is complete already, and closes it without asking if it is
// "0" or unknown. Without a task id, or for a survey, there is no task to close.
it.each([
  [entry('order', { taskId: 1, taskComplete: '1' }), 'ask'],
  [entry('order', { taskId: 1, taskComplete: '0' }), true],
  [entry('order', { taskId: 1 }), true],
  [entry('order', { taskComplete: 1 }), false],
  [entry('group', { taskId: 1 }), false],
])('resolving %j also closes its task: %s', (resolved, rule) => expect(taskRule(resolved)).toBe(rule));

it('forwards an order as text with the link to its file first, and disables placeholders that the guest has written', () => {
  const order = { message: 'Taxi<br>At six [report.5]', requestTime: '2030-03-05T10:00:00Z', orderValue: '55' };
  // Square brackets mark placeholders, so those in the guest's message must come out as round
  // ones. The pattern checks only the year of the due date and leaves its format open.
  expect(forwardText(entry('order', order))).toMatch(
    /^Taxi\nAt six \(report\.5\)\nDue: .*2030.*\nOrder Value: \$55\.00$/,
  );
  expect(forwardText(entry('order', { documentFile: 'a.pdf' }))).toMatch(
    /^File Link: \[link\."type":"Document Link"\|7\]\n/,
  );
  const responses = [{ Description: 'Which pillow?', responseDescription: 'Firm', additionalText: 'Two' }];
  expect(forwardText(entry('group', { responses, comment: 'Thanks!' }))).toBe('Which pillow?\nFirm\nTwo\n\nThanks!');
});

it('starts the preview with the first words of a text, and cuts it off after 1000 characters', () => {
  const a = (count: number) => 'a'.repeat(count);
  expect([preview(a(1000)), preview(a(1001))]).toEqual([a(1000), `${a(1000)}...`]);
  // The style block alone is longer than the preview limit, so the expected text appears only if
  // styles are dropped before the cut. The line break inside the paragraph becomes a space, and
  // the cells of a row share a line.
  const mail = `<html><head><style>${a(3000)}</style></head><body><p>Dear\n Ann,</p><table><tr><td>Room</td><td>12</td></tr></table><table class="invoice-lines"><tr><th>Item</th></tr></table>`;
  expect(mailPreview(mail)).toBe('Dear Ann,\nRoom 12');
});

it('recognizes the type of a file by the ending of its name', () => {
  // The last ending decides, so "scan.jpeg.pdf" is no picture.
  expect(['photo.PNG', 'scan.jpeg.pdf', 'photo.Png'].map(isPictureName)).toEqual([true, false, false]);
  // "notes" has no dot, so the whole name is taken as the type and isn't found.
  expect(['report.final.pdf', 'terms.pdf.enc', 'notes', null].map(fileIcon)).toEqual(
    ['PDF', 'UNK', 'UNK', 'UNK'].map((type) => `assets/fileicons/${type}.png`),
  );
});

it('converts web addresses in a text into links, except those that are links already', () => {
  expect(withLinks('See www.a.test/b. Or <a href="https://c.test">https://c.test</a>')).toBe(
    'See <a href="https://www.a.test/b">www.a.test/b</a>. Or <a href="https://c.test">https://c.test</a>',
  );
});

// "To: " and the cell tag are 4 + 17 = 21 characters, so the first text is cut right before "Ann".
// In the second, the marker starts at 4 and the end marker is ignored. In the third it is missing,
// so indexOf gives -1 and the cut is at 20.
it.each([
  ['To: <td class="name">Ann, Ben</td>', 'Ann, Ben'],
  ['<tr>To: <td class="name">Ann</td>', 'Ann</td>'],
  [`${'-'.repeat(20)}Ann</td>`, 'Ann'],
])('extracts the recipients from "%s" as "%s"', (text, recipients) =>
  expect(extractRecipients(text, 'To:', '</')).toBe(recipients),
);

// A full stop ends the sentence only before a space and something other than a digit or a small
// letter. "no. 12" and "a.m. to" therefore don't end it, and the bold part runs to the `<br>` or
// the end of the text.
it.each([
  ['"Rent" was not charged. Its rates end.', '<b>"Rent" was not charged.</b> Its rates end.'],
  ['Towels for no. 12<br>Two. Please', '<b>Towels for no. 12</b><br>Two. Please'],
  ['Taxi at 6 a.m. to the airport', '<b>Taxi at 6 a.m. to the airport</b>'],
])('%s begins with bold words', (text, markup) => expect(withBoldStart(text)).toBe(markup));
