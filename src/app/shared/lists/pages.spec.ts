/*
 * Checks which page `Pages` shows after its rows are replaced while the last page is open.
 */
import { signal } from '@angular/core';

import { Pages } from './pages';

test.each([
  { keepsPage: false, next: 'ABCDE', shown: 'AB' },
  { keepsPage: true, next: 'ABCDE', shown: 'E' },
  { keepsPage: true, next: 'abcd', shown: 'cd' },
])('from the last page, the rows $next show $shown (keepsPage: $keepsPage)', ({ keepsPage, next, shown }) => {
  const rows = signal([...'abcde']);
  const pages = new Pages(rows, 2, { keepsPage });
  pages.page.set(3);
  expect(pages.shown()).toEqual(['e']);
  // Four rows fill two pages, so page 3 becomes min(2, 3) = 2.
  rows.set([...next]);
  expect(pages.shown().join('')).toBe(shown);
});
