import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { startPage } from '../core/routing/start-page';
import type { LoginReply } from '../core/session.model';

/** After a confirmed code: the user is signed in and sees the first page that their rights allow. */
export function injectFinishSignIn(): (reply: LoginReply) => void {
  const login = inject(LoginService);
  const notices = inject(NoticeService);
  const router = inject(Router);
  return (reply) => {
    login.setupUser(reply);
    const { security } = login.user;
    if (!security) void notices.show('User security is not defined', '', 0);
    // Without any right, the guards there say so and sign out again. Back must not lead to a code that is spent.
    void router.navigateByUrl(startPage(security ?? {}) ?? '/', { replaceUrl: true });
  };
}
