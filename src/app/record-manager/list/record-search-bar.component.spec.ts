/*
 * Checks the delayed saving of the search bar with a simulated clock. The same steps run twice,
 * with and without a logout between typing and the end of the pause, and the stored contact search
 * is compared.
 */
import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { provideRouter } from '@angular/router';
import { Preferences } from '@capacitor/preferences';

import { LoginService } from '../../core/session/login.service';
import type { LoginReply } from '../../core/session/session.model';
import { contactQuickFilter } from '../../records/filters/stored-filters';
import { RecordSearchBarComponent } from './record-search-bar.component';

test.each([true, false])(
  'a search is stored when the user pauses typing, unless the session has ended (%s)',
  async (hasEnded) => {
    // Must come before the typing, so that the debounce timer is a simulated one.
    vi.useFakeTimers();
    await Preferences.clear();
    TestBed.configureTestingModule({
      imports: [MatIconTestingModule],
      providers: [provideHttpClient(), provideHttpClientTesting(), provideRouter([{ path: '**', children: [] }])],
    });
    const login = TestBed.inject(LoginService);
    // Signs in before the bar is created, because its constructor asks for the user's rights.
    login.setupUser({
      userAuthenticationToken: 'token',
      employeeDetails: [{ userId: 5, customerId: 7 }],
    } as LoginReply);
    const { componentInstance: bar } = TestBed.createComponent(RecordSearchBarComponent);
    bar.typeContact('Ada');
    if (hasEnded) await login.logout(true);
    // Exceeds the 500 ms pause, so save() has run by then.
    await vi.advanceTimersByTimeAsync(1000);
    expect((await contactQuickFilter()).contactName).toBe(hasEnded ? undefined : 'Ada');
    vi.useRealTimers();
  },
);
