import { TestBed } from '@angular/core/testing';
import { EMPTY } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { DialogStack } from '../shared/dialogs/dialog-stack.service';
import { recordKey } from './open-record.model';
import { SaveResultsService } from './save-results.service';

const stay = recordKey('stay', 5);
const questions = {
  'Update Charges?': (service: SaveResultsService) =>
    service.offerChargeUpdates(stay, { transactionId: 8, chargeUpdates: [{}] }),
  'Price open': (service: SaveResultsService) => service.tellOpenPrices(stay, 8, ['Billed']),
};

test.each(Object.entries(questions))('"%s" that was left open comes again, an answered one doesn’t', async (_, ask) => {
  const show = vi.fn().mockResolvedValueOnce(undefined).mockResolvedValue(true);
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { post: () => EMPTY, update: () => EMPTY } },
      { provide: DialogStack, useValue: { show } },
      { provide: LoginService, useValue: { user: { customerId: 1 } } },
    ],
  });
  const service = TestBed.inject(SaveResultsService);
  for (const times of [1, 2, 2]) {
    await ask(service);
    expect(show).toHaveBeenCalledTimes(times);
  }
});
