import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { NoticeService } from '../core/notices/notice.service';
import { startPage } from '../core/routing/start-page';
import { LoginService } from '../core/session/login.service';
import type { LoginReply, SessionUser } from '../core/session/session.model';

/** Whether this is the same user with the same rights, who can open the same pages. */
const isSame = (a: SessionUser, b: SessionUser) =>
  a.userId === b.userId && JSON.stringify(a.security) === JSON.stringify(b.security);

/**
 * Completes the sign-in after a confirmed code. Opens the page on which the last session expired, or else the first page that
 * the user may open.
 */
export function injectFinishSignIn(): (reply: LoginReply) => void {
  const login = inject(LoginService);
  const notices = inject(NoticeService);
  const router = inject(Router);
  return (reply) => {
    login.setupUser(reply);
    const { interrupted, user } = login;
    login.interrupted = undefined;
    const wayBack = interrupted && isSame(interrupted.user, user) ? interrupted.address : undefined;
    const { security } = user;
    if (!security) void notices.show('User security is not defined', 'OK', 0);
    // A user without any right is signed out again there. `replaceUrl`, because the "Back" button must not lead to a used code.
    void router.navigateByUrl(wayBack ?? startPage(security ?? {}) ?? '/', { replaceUrl: true });
  };
}
