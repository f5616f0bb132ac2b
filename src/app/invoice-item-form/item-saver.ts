import { inject } from '@angular/core';
import { firstValueFrom, map, type Observable } from 'rxjs';

import { failureText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import type { InvoiceItem } from '../invoices/invoice-item.model';
import { InvoicesService } from '../invoices/invoices.service';
import { paidQuestion } from '../invoices/payments/paid-question';
import { itemPeriod } from '../invoices/pricing/naming.model';
import { injectDialogs } from '../shared/dialogs/dialogs';

/** Saves the items of one dialog. Emits the notice of success, or false after the user was told why it failed. */
export class ItemSaver {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(InvoicesService);
  /** The periods of slices that are already saved, so a second attempt doesn't bill them again. */
  readonly #stored = new Set<string>();

  update(item: InvoiceItem): Observable<string | false> {
    return this.#service
      .updateInvoiceItem(item)
      .pipe(
        map(({ payeeCheck }) =>
          payeeCheck?.length ? this.#refuse('Payee must be defined for Invoice Item(s)') : 'Invoice Item Updated',
        ),
      );
  }

  /** Asks the user if the changed price would turn a partly paid invoice into a paid one. */
  async mayClose({ charges }: InvoiceItem): Promise<boolean> {
    for (const invoiceId of new Set(charges.map((charge) => charge.invoiceId))) {
      if (!invoiceId) continue;
      const invoice = await firstValueFrom(this.#service.getInvoice(invoiceId));
      const changed = invoice.charges.map((old) => charges.find(({ chargeId }) => chargeId === old.chargeId) ?? old);
      const question = paidQuestion({ ...invoice, charges: changed });
      if (question && !(await this.#dialogs.confirm(question))) return false;
    }
    return true;
  }

  /** Saves an item, or the slices into which it was split. */
  async add(slices: InvoiceItem[]): Promise<string | false> {
    const periods = slices.map(itemPeriod);
    if ([...this.#stored].some((period) => !periods.includes(period)))
      return this.#refuse(`${this.#storedPart()}. Keep the dates, or enter the rest as a new item`);
    const open = slices.filter((slice) => !this.#stored.has(itemPeriod(slice)));
    const failure = (await Promise.all(open.map((slice) => this.#addOne(slice)))).find(Boolean);
    if (!failure) return slices.length > 1 ? 'Invoice Items Added' : 'Invoice Item Added';
    return this.#refuse(this.#stored.size ? `${this.#storedPart()}. The rest: ${failure}` : failure);
  }

  /** Returns the error text, or an empty text if the item was saved. */
  async #addOne(item: InvoiceItem): Promise<string> {
    try {
      const { payeeCheck } = await firstValueFrom(this.#service.addInvoiceItem(item));
      if (payeeCheck?.length) return 'Payee must be defined for New Invoice Item(s)';
      this.#stored.add(itemPeriod(item));
      return '';
    } catch (failure) {
      return failureText(failure);
    }
  }

  #storedPart(): string {
    return `The part ${[...this.#stored].join(' and ')} is saved`;
  }

  #refuse(why: string): false {
    void this.#notices.show(why);
    return false;
  }
}
