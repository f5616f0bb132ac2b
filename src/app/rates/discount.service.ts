/*
 * Reads, adds, changes and deletes discount templates on the server and holds the list that
 * several pages share. Each request carries the customer id of the current user: the query names
 * it directly, and the others get it from `#own`. Updates and deletions run through `#update`,
 * which also passes on a version, while additions are plain posts.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { map, type Observable } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { DiscountTemplate, SentDiscountTemplate } from './discount.model';

/**
 * An absolute address, used by `backToList` and by the form page, so it must stay in step with the
 * route of the list.
 */
export const discountListAddress = '/main/invoices/discount-templates/list';

/** Requests for discount templates: tables of discounts by the length of the stay. */
@Injectable({ providedIn: 'root' })
export class DiscountService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  /** Each page that shows this list must load it first. */
  readonly templateList = new LoadedList(() =>
    this.getDiscountTemplates().pipe(map(({ discountTemplates }) => discountTemplates ?? [])),
  );

  getDiscountTemplates(): Observable<{ discountTemplates?: DiscountTemplate[] }> {
    return this.#appServer.query('/rateTemplate/getDiscountTemplates', { customerId: this.#login.user.customerId });
  }

  /** Emits the text of the notice, as `backToList` needs it. So does the update. */
  addDiscountTemplates(template: SentDiscountTemplate): Observable<string> {
    return this.#appServer
      .post('/rateTemplate/addDiscountTemplate', this.#own(template))
      .pipe(map(() => 'Discount Template created'));
  }

  updateDiscountTemplate(template: SentDiscountTemplate): Observable<string> {
    return this.#update('updateDiscountTemplate', template).pipe(map(() => 'Discount Template updated'));
  }

  deleteDiscountTemplate(body: { discounttemplateIds: number[] }): Observable<unknown> {
    return this.#update('deleteDiscountTemplates', body);
  }

  /**
   * Navigation and notice start together, and neither waits for the other. The list page loads its
   * rows when it is created, so nothing is refreshed here.
   */
  backToList(notice: string): void {
    void this.#router.navigateByUrl(discountListAddress);
    void this.#notices.show(notice);
  }

  /**
   * The version is read from the body of the caller, not from the copy that `#own` makes.
   */
  #update(operation: string, body: object): Observable<unknown> {
    return this.#appServer.update(`/rateTemplate/${operation}`, this.#own(body), versionOf(body));
  }

  /**
   * Returns a copy, so the caller's object stays unchanged. The customer id comes last and
   * therefore replaces one that the body already has. It is read for each request, not kept from
   * an earlier one.
   */
  #own(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}
