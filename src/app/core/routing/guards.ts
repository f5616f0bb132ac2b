import { DOCUMENT, inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, type ResolveFn, Router, type UrlTree } from '@angular/router';

import { NoticeService } from '../notices/notice.service';
import { LoginService } from '../session/login.service';
import { contactPage, type Right } from '../session/rights.model';
import type { SessionUser } from '../session/session.model';
import { readStored } from '../stored-input/preferences';
import { startPage } from './start-page';

/** Reads the user from the device. If another user has signed in in another tab, the console is reloaded for them. */
async function restoredUser(url: string): Promise<SessionUser> {
  const login = inject(LoginService);
  const { location } = inject(DOCUMENT);
  const before = login.user.userId;
  const user = await login.restore();
  if (before && user.userId && before !== user.userId) {
    location.assign(url);
    await new Promise(() => undefined);
  }
  return user;
}

/** True if somebody is signed in, or else the address of the login page. */
const signedInFor = (router: Router, url: string, { authToken, userId }: Partial<SessionUser>): true | UrlTree =>
  Boolean(authToken && userId) || router.createUrlTree(['/login'], { queryParams: { returnUrl: url } });

export const LoginGuard: CanActivateFn = async (_route, { url }) => {
  const router = inject(Router);
  return signedInFor(router, url, await restoredUser(url));
};

/**
 * The same check at the start of the console, before the code of the requested page is loaded. So the login page appears
 * quickly. Later navigations use `LoginGuard`, because the present page may hold unsaved input.
 */
export const SignInFirstGuard: CanMatchFn = async () => {
  const router = inject(Router);
  if (router.navigated) return true;
  const url = String(router.currentNavigation()!.extractedUrl);
  return signedInFor(router, url, (await readStored<SessionUser>('userInfo')) ?? {});
};

/** Skips the login page when a signed-in user presses the browser's Back button. */
export const SignedInAlreadyGuard: CanActivateFn = async () => {
  const router = inject(Router);
  if (router.currentNavigation()?.trigger !== 'popstate') return true;
  const { authToken } = await inject(LoginService).restore();
  return !authToken || router.parseUrl(router.url);
};

/** A user who opens a page without one of these rights is signed out. If another right is missing, the records are shown. */
const strictFlags: Right[] = [
  'recordManager',
  'taskManager',
  'dashboard',
  'chat',
  'manage',
  'admin',
  'alexa',
  'reports',
  'invoices',
  'contactManager',
];

const entrance = /^\/main\/records(?=$|[;?#])/;
const contactList = /^\/main\/records\/contacts(?=$|[/;?#])/;
const contactRecord = /^\/main\/records\/contact\/\d+(?=$|[;?#])/;
const anyRecord = /^\/main\/records\/[^/?#]+\/\d+(?=$|[;?#])/;

/** Checks the right that the route names in its data as `userSec`. The server checks it again at each request. */
export const UserSecurityGuard: CanActivateFn = async (route, { url }) => {
  const login = inject(LoginService);
  const router = inject(Router);
  const notices = inject(NoticeService);
  const { userId, security } = await restoredUser(url);
  // The user has signed out in another tab.
  if (!userId) return router.createUrlTree(['/login'], { queryParams: { returnUrl: url } });

  const flag = contactList.test(url) ? 'contactManager' : (route.data['userSec'] as Right);
  if (login.may(contactRecord.test(url) ? contactPage : flag)) return true;
  if (!strictFlags.includes(flag) && login.may('recordManager')) return router.parseUrl('/main/records');
  // The start address leads to the records, and pages that everybody may open have links to records. So users without this
  // right come here too, and must not be signed out.
  const start = startPage(security ?? {});
  if (start && flag === 'recordManager' && (entrance.test(url) || anyRecord.test(url))) {
    if (anyRecord.test(url)) void notices.showUntilSeen('You do not have access to this record');
    return router.parseUrl(start);
  }
  void notices.show('User security not defined');
  await login.logout(true);
  return router.parseUrl('/login');
};

export const LoginResolver: ResolveFn<SessionUser> = () => inject(LoginService).restore();
