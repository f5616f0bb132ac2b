import { inject } from '@angular/core';
import { type CanActivateFn, type ResolveFn, Router } from '@angular/router';

import { NoticeService } from '../shared/notice.service';
import { LoginService } from './login.service';
import type { SessionUser, UserSecurityFlag } from './session.model';

export const LoginGuard: CanActivateFn = async (_route, { url }) => {
  const router = inject(Router);
  const { authToken, userId } = await inject(LoginService).restore();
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
  const { security } = await login.restore();
  if (Number(security?.[flag]) === 1) return true;
  if (!strictFlags.includes(flag) && Number(security?.recordManager) === 1) return router.parseUrl('/main/records');
  void notices.show('User security not defined');
  await login.logout();
  return router.parseUrl('/login');
};

const isContactPage = (url: string): boolean => /^\/main\/records\/contacts(?=$|[/;?#])/.test(url);

export const LoginResolver: ResolveFn<SessionUser> = () => inject(LoginService).restore();
