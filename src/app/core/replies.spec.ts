/*
 * Tests how replies are converted to the declared forms: first `settled` on single values and
 * records, then `answerOf`, which picks the answer out of a reply by the request's path. Both
 * depend on the declarations made here, which fill the tables of `replies.ts` before a test runs.
 */
import { answerOf, expectLists, expectNumbers, settled } from './replies';

expectNumbers('urgent price');
// `value` counts as a number only in a record that also has `sizeName`. So `{ value: '2' }` alone
// keeps its text.
expectNumbers('value', 'sizeName');
expectLists({ orderId: 'lines', '/getChoices': 'sizes', '/shelves[]': 'boxes' });

describe('replies', () => {
  it.each([
    ['ids and numbers come as text', { orderId: '7', price: '12.50' }, { orderId: 7, price: 12.5, lines: [] }],
    [
      'a number has the name of a text',
      [{ sizeName: 'L', value: '2' }, { value: 'x' }],
      [{ sizeName: 'L', value: 2 }, { value: 'x' }],
    ],
    ['a text has the name of a number', { value: '2' }, undefined],
    ['a flag comes as text', [{ urgent: '0' }, { urgent: '1' }], [{ urgent: 0 }, { urgent: 1 }]],
    ['a flag comes as true or false', { urgent: true, open: false }, { urgent: 1, open: false }],
    ['ids in a list are text', { roomIds: ['1', '2'] }, { roomIds: [1, 2] }],
    ['texts look like numbers', { room: '007', zip: '10115', roomId: '007', propertyId: '12' }, undefined],
    ['a list is null', { orderId: 1, lines: null, other: null }, { orderId: 1, lines: [], other: null }],
    ['lists are missing, deep inside', { shelves: [{}, {}] }, { shelves: [{ boxes: [] }, { boxes: [] }] }],
  ])('mean the same when %s', (_case, sent, meant) => {
    // `settled` changes its argument in place, so it gets a copy: otherwise `sent` would change
    // along with the result, and the rows without `meant`, which expect no change, could never
    // fail.
    expect(settled(structuredClone(sent), 'getOrders')).toEqual(meant ?? sent);
  });

  it.each([
    ['/orders/getOrders/5?customerId=1', null, []],
    ['/orders/getOrders', { data: null }, []],
    ['/orders/getOrders', { data: [{ orderId: '1' }] }, [{ orderId: 1, lines: [] }]],
    ['/orders/getChoices/?customerId=1', { data: null }, { sizes: [] }],
    ['/orders/getChoices', { data: { sizes: null } }, { sizes: [] }],
    ['/orders/saveOrder', { message: 'Saved' }, { message: 'Saved' }],
    ['/orders/saveOrder', { success: 'Saved', data: null }, 'Saved'],
    ['/orders/mayOrder', true, true],
  ])('%s is answered with %j', (path, reply, answer) => {
    expect(answerOf(reply, path)).toEqual(answer);
  });
});
