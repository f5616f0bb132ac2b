/*
 * Checks that consolePath keeps an address from the whole word main onwards, so domain doesn't
 * count.
 */
import { consolePath } from './push';

it.each([
  ['https://console.example/main/internal-chat', '/main/internal-chat'],
  ['main/posts/4', '/main/posts/4'],
  ['https://elsewhere.example/domain', undefined],
  [undefined, undefined],
])('a message with the address %s opens the page %s', (address, path) => {
  expect(consolePath(address)).toBe(path);
});
