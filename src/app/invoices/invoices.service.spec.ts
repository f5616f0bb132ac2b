/*
 * Checks `saveCharges` against stubs of its three services, with a charge total that is off by one
 * cent and one that matches the price.
 */
import { TestBed } from '@angular/core/testing';
import { NEVER, of } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import type { Charge } from './invoice-item.model';
import { InvoicesService } from './invoices.service';

it('sends the charges of an item only if they add up to its price', () => {
  const [post, show] = [vi.fn(() => of({})), vi.fn()];
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { post } },
      { provide: LoginService, useValue: { user: {}, sessionStarted: NEVER, sessionEnded: NEVER } },
      { provide: NoticeService, useValue: { show } },
    ],
  });
  // Runs the constructor, which subscribes to both session streams. The empty `user` has no
  // `customerId`, so no metadata is loaded and `post` is enough as a server.
  const service = TestBed.inject(InvoicesService);
  const charges = (...prices: number[]) => prices.map((price) => ({ price }) as Charge);

  // 1000.1 + 234.41 = 1234.51, which isn't 1234.5, so the method returns before it posts.
  service.saveCharges({ price: 1234.5, charges: charges(1000.1, 234.41) });
  expect(post).not.toHaveBeenCalled();
  expect(show).toHaveBeenCalledExactlyOnceWith('The sum of charges must match the Invoice Item amount');

  service.saveCharges({ price: 1234.5, charges: charges(1000.1, 234.4) });
  expect(post).toHaveBeenCalledExactlyOnceWith('/invoices/saveCharges/', charges(1000.1, 234.4), true);
});
