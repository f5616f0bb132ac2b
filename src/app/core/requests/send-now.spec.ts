/*
 * Drives a request by hand through a `Subject` to check that it starts without a subscriber, and
 * that a failure reaches either the subscriber or `unheard`, not both.
 */
import { defer, firstValueFrom, Subject } from 'rxjs';

import { sendNow } from './send-now';

it('sends once, at once, and keeps the reply for who comes late', async () => {
  const answer = new Subject<string>();
  const send = vi.fn(() => answer);
  const reply = sendNow(defer(send));
  expect(send).toHaveBeenCalledOnce();
  // Leaving before the answer must not cancel the request: the later subscriber still gets
  // 'stored'.
  reply.subscribe().unsubscribe();
  answer.next('stored');
  expect(await firstValueFrom(reply)).toBe('stored');
  expect(send).toHaveBeenCalledOnce();
});

it.each([true, false])('tells of a failure once (somebody waits: %s)', (waits) => {
  const [answer, heard, unheard] = [new Subject(), vi.fn(), vi.fn()];
  const reply = sendNow(answer, unheard);
  if (waits) reply.subscribe({ error: heard });
  answer.error('Too long');
  expect([heard.mock.calls, unheard.mock.calls]).toEqual(waits ? [[['Too long']], []] : [[], [['Too long']]]);
});
