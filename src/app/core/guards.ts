import { DOCUMENT, inject } from '@angular/core';
import { type CanActivateFn, type ResolveFn, Router } from '@angular/router';

import { NoticeService } from './notices/notice.service';
import { LoginService } from './login.service';
import type { SessionUser, UserSecurityFlag } from './session.model';

/** The user that this device keeps. When another one has signed in meanwhile, the console starts anew for them. */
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

export const LoginGuard: CanActivateFn = async (_route, { url }) => {
  const router = inject(Router);
  const { authToken, userId } = await restoredUser(url);
  return Boolean(authToken && userId) || router.createUrlTree(['/login'], { queryParams: { returnUrl: url } });
};

/** Without one of these the user is signed out; without any other flag the records are shown instead. */
const strictFlags: UserSecurityFlag[] = [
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

/** Asks for the flag that the route names in its data as `userSec`. The server checks the same right again. */
export const UserSecurityGuard: CanActivateFn = async (route, { url }) => {
  const login = inject(LoginService);
  const router = inject(Router);
  const notices = inject(NoticeService);
  const flag = isContactPage(url) ? 'contactManager' : (route.data['userSec'] as UserSecurityFlag);
  const { security } = await restoredUser(url);
  if (Number(security?.[flag]) === 1) return true;
  if (!strictFlags.includes(flag) && Number(security?.recordManager) === 1) return router.parseUrl('/main/records');
  void notices.show('User security not defined');
  await login.logout();
  return router.parseUrl('/login');
};

const isContactPage = (url: string): boolean => /^\/main\/records\/contacts(?=$|[/;?#])/.test(url);

export const LoginResolver: ResolveFn<SessionUser> = () => inject(LoginService).restore();
