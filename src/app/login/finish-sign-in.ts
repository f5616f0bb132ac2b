import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { startPage } from '../core/routing/start-page';
import type { LoginReply, SessionUser } from '../core/session.model';

/** Whether both may open the same pages. */
const isSame = (one: SessionUser, other: SessionUser) =>
  one.userId === other.userId && JSON.stringify(one.security) === JSON.stringify(other.security);

/**
 * After a confirmed code: the user is signed in and sees the first page that their rights allow, or that the end of their last
 * sign-in took from them.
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
    // Without any right, the guards there say so and sign out again. Back must not lead to a code that is spent.
    void router.navigateByUrl(wayBack ?? startPage(security ?? {}) ?? '/', { replaceUrl: true });
  };
}
