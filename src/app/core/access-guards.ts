/*
 * Decides on navigations by what the server answers. Three guards build a request from the
 * signed-in user and, where needed, the route's parameters, and pass it to `serverAdmits`, which
 * turns the outcome into entry, a redirect or a cancelled navigation. The guest guard never admits
 * its own route: it builds a new address from the translations.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, Router, type UrlTree } from '@angular/router';
import { catchError, map, type Observable, of } from 'rxjs';

import { isUnreachable } from './notices/failure-text';
import { NoticeService } from './notices/notice.service';
import { AppServerService } from './app-server.service';
import { LoginService } from './login.service';
import { TranslationService } from './translation.service';

// Guards that ask the server. They live apart from the others, which the sign-in pages load too.

export const TopicMemberGuard: CanActivateFn = (route) => {
  const { userId } = inject(LoginService).user;
  return serverAdmits(
    inject(AppServerService).post('/checkTopicUser/', { topicId: route.params['topicId'], userId }),
    'You do not have access to this group',
    '/main/internal-chat',
  );
};

export const RecordAccessGuard: CanActivateFn = (route) => {
  const { customerId } = inject(LoginService).user;
  const { type, id } = route.params;
  return serverAdmits(
    inject(AppServerService).post('/checkGuestCustomer/', { guestId: id, guestMasterId: id, type, customerId }),
    'You do not have access to this record',
    type === 'contact' ? '/main/records/contacts' : '/main/records/list',
  );
};

/**
 * A successful reply isn't enough here: `adminStatus` must be exactly `true`, so a reply with `1`
 * or without the field is refused.
 */
export const SuperAdminGuard: CanActivateFn = () => {
  const { userId, customerId } = inject(LoginService).user;
  return serverAdmits(
    inject(AppServerService).post<{ adminStatus?: boolean }>('/tolviAdmin/checkTolviAdminStatus', {
      userId,
      customerId,
    }),
    'You do not have access to this page',
    '/main/records/list',
    ({ adminStatus }) => adminStatus === true,
  );
};

/** Old guest addresses lead to the record page, under the customer's word for a stay. */
export const GuestTabRedirectGuard: CanActivateFn = (route) => {
  const router = inject(Router);
  const translate = inject(TranslationService);
  translate.get();
  return translate.entries().pipe(
    catchError(() => of([])),
    map((entries) => {
      // The last entry with this key wins; a missing or empty value, or a failed load, gives
      // `Guest`. With the word `Visitor` and guest 7, the address is `/main/records/visitor/7`.
      const word = entries.findLast(({ key }) => key === 'guestAlt')?.value || 'Guest';
      return router.createUrlTree(['/main/records', word.toLowerCase(), route.params['guestId']]);
    }),
  );
};

/**
 * Without `admits`, any reply that isn't a failure lets the user in.
 */
function serverAdmits<T>(
  answer: Observable<T>,
  refusal: string,
  elsewhere: string,
  admits: (reply: T) => boolean = () => true,
): Observable<boolean | UrlTree> {
  // `inject` works only while the guard itself runs, so both are fetched before the answer
  // arrives.
  const router = inject(Router);
  const notices = inject(NoticeService);
  const refused = () => {
    void notices.show(refusal, 'OK', 0);
    return router.parseUrl(elsewhere);
  };
  return answer.pipe(
    map((reply) => admits(reply) || refused()),
    catchError((failure: unknown) => {
      // Other failures count as a refusal. An unreachable server has decided nothing, so the user
      // is told of the failure instead of missing access.
      if (!isUnreachable(failure)) return of(refused());
      notices.failed(failure);
      // The page stays; where there is none yet, there must be one to read the notice on.
      return of(router.navigated ? false : router.parseUrl(elsewhere));
    }),
  );
}
