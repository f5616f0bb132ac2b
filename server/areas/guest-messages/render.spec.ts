/*
 * Runs the placeholder functions against a started test server and its store, from filling a text
 * to naming unknown placeholders and finding an option block for editing. One stay with
 * deliberately awkward values is prepared first and wrapped in `about`, which the tests then
 * share. A test that needs other values spreads `about` into a copy, so the shared one stays as it
 * was. The last test also inserts stays and options of its own.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { documents, filledText } from '../documents/documents.service.ts';
import { labels } from '../labels/labels.service.ts';
import { options } from '../records/options.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { optionBlockIn } from './option-block.ts';
import { aboutRecord, render, unknownTokens, type About } from './render.service.ts';

/**
 * Both are set in `beforeAll`, so only code that runs inside a test may read them. The tables of
 * `test.each` are evaluated earlier and therefore hold plain literals.
 */
let running: TestServer;
let about: About;

const labelCalled = (name: string) => labels(running.server.store).by('tagName', name)[0]!.id;

beforeAll(async () => {
  running = await startTestServer();
  const { store } = running.server;
  // The stay must have at least one option, because the option block tests below list the rooms of
  // its options.
  const offered = options(store).find(({ stayId }) => stayId !== null)!;
  // This contact must not be the guest of the stay, whose first name is overwritten below. The
  // label "Group Leader" points to it, so `[label.group_leader:allergies]` reads a label of the
  // leader.
  const leader = contacts(store).update(2, {
    firstName: 'Lena',
    labels: [{ tagId: labelCalled('Allergies'), valuestring: 'Nuts' }],
  });
  const stay = stays(store).update(offered.stayId!, {
    arrival: '2030-03-05',
    departure: '2030-03-08',
    labels: [
      { tagId: labelCalled('Deposit Due'), valuedate: '2030-02-01' },
      { tagId: labelCalled('Group Leader'), valuecontact: leader.id },
    ],
  });
  // Each value tests a trap: the angle brackets and `&` need escaping in HTML, `$&` has a special
  // meaning in a replacement string, and the last name looks like a placeholder but must not be
  // filled in turn. The missing e-mail makes a condition false.
  contacts(store).update(stay.contactId, { firstName: '<b>Ann & $&', lastName: '[sender.mobile]', email: null });
  about = aboutRecord(store, { customer: customers(store).get(1)!, user: users(store).get(1) }, stay);
});
afterAll(() => running.close());

// A known placeholder without a value becomes empty, while an unknown one stays as written, even
// `constructor`, which every plain object inherits. In the nested case the deposit is set and
// parking isn't, so a, c, d and f remain. An `[endif]` without its `[if` is left in the text.
test.each([
  ['[guest.firstName]', 'text', '<b>Ann & $&'],
  ['[guest.firstName]', 'html', '&#60;b&#62;Ann &#38; $&#38;'],
  ['[guest.lastName]', 'text', '(sender.mobile)'],
  ['[guest.arrival], [guest.nights] nights', 'text', '03/05/2030, 3 nights'],
  ['[guest.email]|[guest.typo]|[guest.constructor]|[manual]', 'text', '|[guest.typo]|[guest.constructor]|[manual]'],
  ['[label.deposit_due] [label.group_leader:firstName] [label.group_leader:allergies]', 'text', '02/01/2030 Lena Nuts'],
  ['[if|guest.email]mail[else]none[endif]', 'text', 'none'],
  ['[if|label.deposit_due]a[if|label.parking]b[else]c[endif]d[else]e[endif]f', 'text', 'acdf'],
  ['[if|guest.email]a[if|guest.firstName]b[else]c[endif][endif]d [endif]', 'text', 'd [endif]'],
  ['[upgradeText.start]A suite[upgradeText.end]', 'text', 'A suite'],
] as const)('the text "%s" as %s becomes "%s"', (text, format, filled) => {
  expect(render(running.server, text, about, format)).toBe(filled);
});

test('a letter to a guest who has left early names that day, and a document the booked one', () => {
  // The guest arrived on March 5 and was booked until March 8. Leaving on March 6 makes it 1 night
  // in a letter, but still 3 in a document.
  const stay = { ...about.stay!, statusFlag: StayStatus.checkedOut, endedOn: '2030-03-06' };
  const filled = [false, true].map((isDocument) =>
    render(running.server, '[guest.departure], [guest.nights]', { ...about, stay, isDocument }, 'text'),
  );
  expect(filled).toEqual(['03/06/2030, 1', '03/08/2030, 3']);
});

// A repeated unknown placeholder is named once, and conditions and both of their branches are
// searched too. Ordinary text in brackets isn't reported, even if it contains dots.
test.each([
  ['[guest.fullname] [guest.fullname] [gest.name] [guest.name]', ['[guest.fullname]', '[gest.name]']],
  ['[if|guest.emial]a[else][label.parkin place][endif]', ['[guest.emial]', '[label.parkin place]']],
  ['[url][link.&quot;type&quot;:&quot;Chekin&quot;]', ['[link.&quot;type&quot;:&quot;Chekin&quot;]']],
  ['Write to us [e.g. on www.example.com] [see 3.4] [www.example.com] [manual] [input|text|1|a.b|required]', []],
])('the unknown placeholders of "%s" are %j', (text, unknown) => {
  expect(unknownTokens(running.server, text, { customer: about.customer })).toEqual(unknown);
});

test('a text that gets too long by repeating a long value is refused before it uses up the memory', () => {
  const { store } = running.server;
  // The value has 10,000 characters, so 100,000 repetitions would give a billion.
  const labels = [{ tagId: labelCalled('Allergies'), valuestring: 'Nuts'.repeat(2500) }];
  const long = { ...about, stay: { ...about.stay!, labels } };
  // The spy still calls the real method. It counts how often the three renderings ask the store,
  // which must not grow with the number of placeholders.
  const asked = vi.spyOn(store, 'collection');
  for (const text of ['[label.allergies]', '[optionstart.mode:table]\nA | [label.allergies]\n[optionend]'])
    expect(() => render(running.server, text.repeat(100_000), long, 'html')).toThrow('This text is too long');
  expect(render(running.server, '[label.parking]'.repeat(100_000), about, 'html').length).toBe(200_000);
  expect(asked.mock.calls.length).toBeLessThan(1000);
  asked.mockRestore();
});

test('a link placeholder becomes an address in plain text and a clickable link in HTML', () => {
  const token = '[link.&quot;type&quot;:&quot;Checkin&quot;]';
  // The plain address comes first because the HTML result is compared with it. It starts with
  // https, so `[url]` itself leaves nothing behind.
  const address = render(running.server, `[url]${token}`, about, 'text');
  expect(address).toMatch(/^https:\S+check-in/);
  expect(render(running.server, `[url]${token}`, about, 'html')).toBe(`<a href="${address}">${address}</a>`);
});

test.each([
  ['table', 'Room | [room.number]'],
  ['standard', 'Room : [room.number]'],
])('an option block in %s mode lists the room of each option and can be edited again', (mode, line) => {
  const { store } = running.server;
  const block = `<p>[optionstart.mode:${mode}]</p>\n<p>${line}</p>\n<p>[optionend]</p>`;
  const text = `<p>For $5</p>${block}<p>End</p>`;
  const offered = options(store).by('stayId', about.stay!.id);
  const numbers = offered.map(({ roomId }) => rooms(store).get(roomId!)!.LocationNumber);

  const filled = render(running.server, text, about, 'html');
  // No opening bracket may remain between the two paragraphs, so the whole block has been
  // replaced. The dollar sign before it must survive.
  expect(filled).toMatch(/^<p>For \$5<\/p>[^[]+<p>End<\/p>$/);
  for (const number of numbers) expect(filled).toContain(`${number}</`);
  expect(optionBlockIn(text)).toEqual({
    blockType: mode,
    blockData: [{ title: 'Room', value: '[room.number]' }],
    replaceBlock: block,
  });
});

test('a message lists a booked option even if the room is taken now, and a document lists all options that were not refused', () => {
  const { store } = running.server;
  const { id: _id, ...option } = options(store).by('stayId', about.stay!.id)[0]!;
  // This stay has no room yet. The next one takes the room of the option for the same days, so
  // that the option's room is occupied.
  const { id: stayId } = stays(store).insert({ ...about.stay!, id: undefined, roomId: null, statusFlag: 2 });
  stays(store).insert({ ...about.stay!, id: undefined, roomId: option.roomId, statusFlag: 2 });
  // The sizes differ only to tell the options apart in the result, where `[option.rate]` shows
  // them. The message keeps status 3, the document 1 and 3, and neither shows 5.
  for (const [statusId, estimatedSize] of [
    [1, 1400],
    [3, 1550],
    [5, 1700],
  ] as const)
    options(store).insert({ ...option, stayId, statusId, estimatedSize, expirationDate: null });
  const text = '[optionstart.mode:standard]Agreed : [option.rate][optionend]';
  const to = { ...about, stay: stays(store).get(stayId)! };
  const document = { ...documents(store).get(1)!, documentHTML: text };
  expect(render(running.server, text, to, 'text').match(/\d,\d+/g)).toEqual(['1,550']);
  expect(filledText(running.server, document, to).match(/\d,\d+/g)).toEqual(['1,400', '1,550']);
});
