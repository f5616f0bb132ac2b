import { inject } from '@angular/core';
import { type CanActivateFn, Router, type UrlTree } from '@angular/router';
import { catchError, map, type Observable, of } from 'rxjs';

import { NoticeService } from '../notices/notice.service';
import { AppServerService } from '../requests/app-server.service';
import { LoginService } from '../session/login.service';
import { stayWordIn, TranslationService } from '../translation.service';
import { startPage } from './start-page';

// Guards that ask the server. They have their own file, so that the sign-in pages don't load them.

export const TopicMemberGuard: CanActivateFn = (route) => {
  const { userId } = inject(LoginService).user;
  return serverAdmits(
    inject(AppServerService).admission<unknown>('/checkTopicUser/', { topicId: route.params['topicId'], userId }),
    'You do not have access to this group',
    '/main/internal-chat',
  );
};

export const RecordAccessGuard: CanActivateFn = (route) => {
  const { customerId } = inject(LoginService).user;
  const { type, id } = route.params;
  return serverAdmits(
    inject(AppServerService).admission<unknown>('/checkGuestCustomer/', {
      guestId: id,
      guestMasterId: id,
      type,
      customerId,
    }),
    'You do not have access to this record',
    ownList(type === 'contact'),
  );
};

/** For the pages of the service's operators. */
export const SuperAdminGuard: CanActivateFn = () => {
  const { userId, customerId } = inject(LoginService).user;
  return serverAdmits(
    inject(AppServerService).admission<{ adminStatus?: boolean }>('/tolviAdmin/checkTolviAdminStatus', {
      userId,
      customerId,
    }),
    'You do not have access to this page',
    ownList(),
    ({ adminStatus }) => adminStatus === true,
  );
};

/** Old guest addresses lead to the record page, under the customer's word for a stay. */
export const GuestTabRedirectGuard: CanActivateFn = (route) => {
  const router = inject(Router);
  const translate = inject(TranslationService);
  translate.get();
  return translate
    .entries()
    .pipe(map((entries) => router.createUrlTree(['/main/records', stayWordIn(entries), route.params['guestId']])));
};

/** The page for users who may not open the requested one. It must be a page that their rights allow. */
function ownList(contacts = false): string {
  const login = inject(LoginService);
  if (contacts && login.may('contactManager')) return '/main/records/contacts';
  return login.may('recordManager') ? '/main/records/list' : (startPage(login.user.security ?? {}) ?? '/');
}

/** Opens the page if the server allows it. Otherwise the user gets a notice and another page. */
export function serverAdmits<T>(
  answer: Observable<T | 'refused'>,
  refusal: string,
  elsewhere: string,
  admits: (reply: T) => boolean = () => true,
): Observable<boolean | UrlTree> {
  const router = inject(Router);
  const notices = inject(NoticeService);
  const refused = () => {
    void notices.showUntilSeen(refusal);
    return router.parseUrl(elsewhere);
  };
  return answer.pipe(
    map((reply) => (reply !== 'refused' && admits(reply)) || refused()),
    catchError((failure: unknown) => {
      notices.failed(failure);
      // The present page stays open. At the start there is none, so another page must open to show the notice.
      return of(router.navigated ? false : router.parseUrl(elsewhere));
    }),
  );
}
