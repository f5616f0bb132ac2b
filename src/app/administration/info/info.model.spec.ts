/*
 * Checks that asMarkup escapes an angle bracket around a mail address, but leaves existing
 * entities and real tags unchanged.
 */
import { asMarkup } from './info.model';

it.each([
  ['Write to <desk@house.example>', 'Write to &lt;desk@house.example>'],
  ['Write to &lt;desk@house.example>', 'Write to &lt;desk@house.example>'],
  ['For <b>twelve</b>', 'For <b>twelve</b>'],
  ['Open daily<br>from six', 'Open daily<br>from six'],
])('the description "%s" loses nothing', (description, markup) => expect(asMarkup(description)).toBe(markup));
