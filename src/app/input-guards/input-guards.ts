import { inject, provideEnvironmentInitializer } from '@angular/core';

import { DoublePresses } from './double-presses';
import { EarlyKeys } from './early-keys';

/**
 * Protects people who click and type faster than the page answers. Whoever looks for a lost click or key finds it here:
 *
 * | What was pressed                         | In which state                                  | What happens then
 * |------------------------------------------|-------------------------------------------------|----------------------------------
 * | a button                                 | what it has sent has no answer yet              | nothing
 * | the second half of a double click, double| the first half has sent something, has opened a | nothing
 * | tap or double Enter                      | panel, or something else is in its place now    |
 * | a button or a tick                       | the page moved it away before the mouse button  | it is clicked where it is now
 * |                                          | or the finger was lifted                        |
 * | Enter                                    | it has closed something and moved the focus     | what has the focus now isn't clicked
 * | a blank on a button                      | a letter was typed just before                  | nothing: it is part of a sentence
 * | any key but Escape                       | a page is being opened, or what has the focus   | it is kept for 3 seconds at most, and
 * |                                          | is `aria-busy`, like a dialog that is loading   | typed into the field that comes
 *
 * `data-unguarded` on an element leaves all clicks and keys in it alone. The console works without these guards: to switch
 * them off, remove `provideInputGuards()` from `frame.routes.ts`.
 */
export const provideInputGuards = () =>
  provideEnvironmentInitializer(() => {
    inject(DoublePresses);
    inject(EarlyKeys);
  });
