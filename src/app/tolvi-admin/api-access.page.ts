/*
 * Lists the customers with their API keys and access toggles, and saves each change on its own.
 * The loaded rows are also the working copy: typed text goes straight into them, while toggles and
 * saved keys are written there after the server has accepted them. A set of customer ids beside
 * the list remembers who has unsaved text, and the check before leaving the page reads it.
 */
import { Component, inject } from '@angular/core';
import { MatInputModule } from '@angular/material/input';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { NoticeService } from '../core/notices/notice.service';
import { LoadedList } from '../core/requests/loaded-list';
import { keepUnsaved } from '../shared/dialogs/may-leave';
import { ListPageComponent } from '../shared/lists/list-page.component';
import { buttonParts } from '../shared/page/button-parts';
import { ApiAccessAdminService } from './api-access-admin.service';
import { type ApiChannel, type ApiCustomerAccess, duplicateKeyText } from './tolvi-admin.model';

type KeyName = 'customerKey' | 'recommendedKey';

/** Manages each customer's API key and the features for which it is valid. Each change is saved separately. */
@Component({
  selector: 'app-api-access',
  imports: [buttonParts, ListPageComponent, MatInputModule, MatSlideToggle],
  templateUrl: './api-access.page.html',
  styles: `
    .sections section.duplicate {
      border-color: var(--mat-sys-error);
      background: color-mix(in srgb, var(--mat-sys-error-container) 60%, transparent);
    }
    header {
      display: flex;
      flex-wrap: wrap;
      gap: 0 1.5rem;
      align-items: baseline;
      margin-bottom: 0.5rem;

      h2 {
        flex: 1 1 16rem;
      }
    }
  `,
})
export class ApiAccessComponent {
  readonly #service = inject(ApiAccessAdminService);
  readonly #notices = inject(NoticeService);

  readonly customers = new LoadedList(() => this.#service.getAPICustomerInfo());
  readonly keyFields: { name: KeyName; label: string }[] = [
    { name: 'customerKey', label: 'Customer Key' },
    { name: 'recommendedKey', label: 'Recommended Key' },
  ];

  /** The customers with a typed key that isn't saved. */
  readonly #typed = new Set<number>();

  constructor() {
    // The function is passed rather than its result, so that the set is read at the time of
    // leaving. A plain value would stay false from the start.
    keepUnsaved(() => this.#typed.size > 0);
    this.customers.load();
  }

  /**
   * Changes only the local list and sends nothing. The row is found by `customerId` and not by
   * identity, because every change replaces the row object and a caller may still hold an earlier
   * one.
   */
  change({ customerId }: ApiCustomerAccess, change: Partial<ApiCustomerAccess>): void {
    this.customers.set(
      this.customers.rows().map((row) => (row.customerId === customerId ? { ...row, ...change } : row)),
    );
  }

  /**
   * The mark is set per customer, not per field, so text in either key field counts as unsaved.
   */
  typed(row: ApiCustomerAccess, name: KeyName, key: string): void {
    this.#typed.add(row.customerId);
    this.change(row, { [name]: key });
  }

  updateApi(row: ApiCustomerAccess, type: ApiChannel, toggle: MatSlideToggle): void {
    // The toggle has already moved when this runs, so `checked` is the wanted state. It is read
    // once here, so that the later callbacks use the value that was sent.
    const access = toggle.checked;
    this.#service.updateApiAccess({ apiCustomerId: row.customerId, type, access }).subscribe({
      next: () => {
        // The field name is built from the channel: its name followed by "Active".
        this.change(row, { [`${type}Active`]: access });
        void this.#notices.show('API Access Updated');
      },
      error: (failure: unknown) => {
        // The row was never changed, so its binding has no new value that would move the toggle
        // back. It has to be set by hand.
        toggle.checked = !access;
        this.#notices.failed(failure);
      },
    });
  }

  updateCustomerKey(row: ApiCustomerAccess, typed: string): void {
    // Trimming comes before the comparison, so "abc " counts as the same key as "abc". The
    // customer's own row is left out; otherwise saving an unchanged key would be refused. The
    // other rows also hold typed text, so a key that is typed but not yet saved there counts as
    // taken.
    const customerKey = typed.trim();
    const isTaken = this.customers
      .rows()
      .some((other) => other.customerId !== row.customerId && other.customerKey === customerKey);
    if (isTaken) return void this.#notices.show(duplicateKeyText);
    this.#service.updateCustomerKey({ customerKey, apiCustomerId: row.customerId }).subscribe({
      next: () => {
        // The mark is removed only after the server has accepted the key. After a failure it
        // stays, and so does the question before leaving.
        this.#typed.delete(row.customerId);
        this.change(row, { customerKey, duplicateKey: false });
        void this.#notices.show('Customer Key Updated');
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
