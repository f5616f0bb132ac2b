import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { expectLists, expectNumbers, settled, settleReplies } from './replies';

expectNumbers('urgent price');
expectLists({ orderId: 'lines', '/getChoices': 'sizes', '/shelves[]': 'boxes' });

describe('replies', () => {
  it.each([
    ['ids and numbers come as text', { orderId: '7', price: '12.50' }, { orderId: 7, price: 12.5, lines: [] }],
    ['a flag comes as text', [{ urgent: '0' }, { urgent: '1' }], [{ urgent: 0 }, { urgent: 1 }]],
    ['ids in a list are text', { roomIds: ['1', '2'] }, { roomIds: [1, 2] }],
    ['texts look like numbers', { room: '007', zip: '10115', roomId: '007', propertyId: '12' }, undefined],
    ['a list is null', { orderId: 1, lines: null, other: null }, { orderId: 1, lines: [], other: null }],
    ['lists are missing, deep inside', { shelves: [{}, {}] }, { shelves: [{ boxes: [] }, { boxes: [] }] }],
  ])('mean the same when %s', (_case, sent, meant) => {
    expect(settled(structuredClone(sent), 'getOrders')).toEqual(meant ?? sent);
  });

  it.each([
    ['/orders/getOrders/5?customerId=1', null, { data: [] }],
    ['/orders/getOrders', { data: null }, { data: [] }],
    ['/orders/getChoices/?customerId=1', { data: null }, { data: null, sizes: [] }],
    ['/orders/getChoices', { data: { sizes: null } }, { data: { sizes: [] }, sizes: [] }],
    ['/orders/saveOrder', { message: 'Saved' }, { message: 'Saved' }],
  ])('%s is answered with %j', (address, body, meant) => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(withInterceptors([settleReplies])), provideHttpClientTesting()],
    });
    const got = vi.fn();
    TestBed.inject(HttpClient).get(address).subscribe(got);
    TestBed.inject(HttpTestingController).expectOne(address).flush(body);
    expect(got).toHaveBeenCalledWith(meant);
  });
});
