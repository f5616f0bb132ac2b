/*
 * Shows one button that either starts the sign-in at the accounting system or ends the connection,
 * depending on the option's `dataType`. To connect, it asks the server for an address, opens it in
 * a pop-up and polls that window until it's back on this app's origin. Then it closes the pop-up
 * and reloads the page. To disconnect, it only shows the status that the server returns.
 */
import { Component, DestroyRef, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { filter, interval, take, takeWhile } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { AdminConfigService } from './admin-config.service';
import type { ConfigOption } from './configuration.model';

const [width, height] = [800, 650];

/** Connects or disconnects the accounting system. */
@Component({
  selector: 'app-accounting-button',
  imports: [MatButton],
  template: `
    <button
      type="button"
      matButton="tonal"
      (click)="option().dataType === 'qbbutton' ? authorizeUriQb() : qbDisconnect()"
    >
      {{ option().title }}
    </button>
  `,
})
export class AccountingButtonComponent {
  readonly #config = inject(AdminConfigService);
  readonly #destroyed = inject(DestroyRef);
  readonly #notices = inject(NoticeService);

  readonly option = input.required<ConfigOption>();

  authorizeUriQb(): void {
    this.#config.authorizeUri().subscribe({
      next: ({ status, authURI = '' }) => {
        // The address must start with `http:` or `https:`, so that another scheme, such as
        // `javascript:`, is never opened. A missing address is an empty string here and leads to
        // the notice.
        if (status === 'SUCCESS' && /^https?:/i.test(authURI)) this.#open(authURI);
        else void this.#notices.show('Please check default configuration');
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  qbDisconnect(): void {
    this.#config.qbDisconnect().subscribe({
      next: ({ status }) => void this.#notices.show(status || 'Error'),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  #open(address: string): void {
    // Centers the pop-up on the screen. On a screen of 1920 × 1080, left is (1920 − 800) / 2 = 560
    // and top is (1080 − 650) / 2 = 215.
    const place = `left=${(screen.width - width) / 2},top=${(screen.height - height) / 2}`;
    // The fixed window name makes a second click reuse a pop-up that is still open. This runs
    // after the server's reply rather than directly in the click, so a browser may block it and
    // return null.
    const popup = open(address, 'connectPopup', `location=1,width=${width},height=${height},${place}`);
    if (!popup) return void this.#notices.show('The browser blocked the window. Please allow pop-ups and try again.');
    // If the user closes the pop-up, `takeWhile` ends the polling without a value, so the page
    // isn't reloaded. `take(1)` prevents a second reload, and the polling also stops when the
    // button is destroyed.
    interval(100)
      .pipe(
        takeWhile(() => !popup.closed),
        filter(() => isBack(popup)),
        take(1),
        takeUntilDestroyed(this.#destroyed),
      )
      .subscribe(() => {
        popup.close();
        location.reload();
      });
  }
}

function isBack(popup: Window): boolean {
  try {
    // A new window may still be at `about:blank`, which can be read but doesn't start with the
    // origin, so the polling goes on.
    return popup.location.href.startsWith(`${location.origin}/`);
  } catch {
    // The browser refuses access to the address of a page from another origin.
    return false;
  }
}
