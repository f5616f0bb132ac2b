/*
 * Checks that `refill` brings new data into a text that the user has edited, while the user's own
 * words stay. Each test passes the typed text and three filled-in texts: the first, the newest and
 * that of one more request. Where the last two are equal, every change counts as news; the test
 * about links makes them differ on purpose.
 */
import { refill } from './refill';

const [before, now] = ['Ann, your room 101 awaits you on 02/21.', 'Ann, your room 205 awaits you on 02/24.'];
/**
 * The full stop belongs to the last word, so the changed words are "02/21." and "02/24.", but news
 * is expected without punctuation at its ends.
 */
const news = ['"101" is now "205"', '"02/21" is now "02/24"'];

// In the last row, 101 stands beside neither "room" nor "awaits". It must therefore stay, and the
// text is reported as possibly outdated instead.
it.each([
  [before, now, false],
  [`Hello ${before} See you!`, `Hello ${now} See you!`, false],
  [
    'Ann, your nice room 101 awaits you on 02/21. Ask at the desk',
    'Ann, your nice room 205 awaits you on 02/24. Ask at the desk',
    false,
  ],
  // The user has written these facts in their own words.
  [`${before} (02/21 is a Sunday)`, `${now} (02/21 is a Sunday)`, true],
  ['Ann, your room 101 awaits you on Sunday.', 'Ann, your room 205 awaits you on Sunday.', true],
  ['We leave you 101 towels', 'We leave you 101 towels', true],
])('updates the data in "%s" to "%s", and reports possibly outdated text: %s', (typed, text, isOutdated) =>
  expect(refill(typed, [before, now, now], 'text')).toEqual({ text, isOutdated, news }),
);

// Tags count as gaps between words, so neither the rewritten style attribute nor the added
// emphasis may keep the name and the room from being found.
it('updates an e-mail, keeps its format, and works if the user has changed the format', () => {
  const mail = (name: string, room: string) => `<p style="color:red">Dear ${name},</p>\n<p>Room <b>${room}</b>.</p>`;
  const typed = '<p style="color: red;">Dear O\'Neil &amp; Co,</p>\n<p>Your <em>room</em>: Room <b>101</b>.</p>';
  const given = refill(typed, [mail('O&#39;Neil &amp; Co', '101'), mail('Ann', '205'), mail('Ann', '205')], 'html');
  expect(given.text).toBe('<p style="color: red;">Dear Ann,</p>\n<p>Your <em>room</em>: Room <b>205</b>.</p>');
  expect(given.isOutdated).toBe(false);
});

it('updates links that are different in every request, without reporting them as a change', () => {
  const text = (code: number, room: number) => `Sign at https://house.example/${code} for room ${room} today`;
  expect(refill(`${text(1, 101)}!`, [text(1, 101), text(2, 101), text(3, 101)], 'text')).toEqual({
    text: `${text(2, 101)}!`,
    isOutdated: false,
    news: [],
  });
  // The link changes here as well, but only the room is news, because 205 is the same in the last
  // two texts.
  expect(refill(text(1, 101), [text(1, 101), text(2, 205), text(3, 205)], 'text').news).toEqual(['"101" is now "205"']);
});
