/*
 * Counts the requests of the contact service when several fields ask it for the same list.
 */
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { ContactOptionsService } from './contact-options.service';

it('asks for the contacts again after a failure, but at most once a minute if they were loaded', () => {
  const getURL = vi
    .fn()
    .mockReturnValueOnce(throwError(() => 'Away'))
    .mockReturnValue(of([]));
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL } },
      { provide: ConfigService, useValue: { check: () => undefined } },
    ],
  });
  const contacts = TestBed.inject(ContactOptionsService);
  // The first call fails, the second asks again and gets an empty list, and the third sends
  // nothing: an empty answer counts as loaded too.
  for (let field = 0; field < 3; field++) contacts.getGuestForContactField();
  expect(getURL).toHaveBeenCalledTimes(2);
});
