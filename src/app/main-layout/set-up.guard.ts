import { inject } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { type CanActivateChildFn, Router } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { startPage } from '../core/routing/start-page';
import { LoginService } from '../core/session/login.service';
import { RecordViewService } from '../record-views/record-view.service';
import { isSetUp } from './navigation/navigation';

/**
 * Keeps users who are limited to one company away from the settings of the property, because the server would refuse all their
 * changes.
 */
export const SetUpGuard: CanActivateChildFn = async (_route, { url }) => {
  const { companyId, security } = inject(LoginService).user;
  if (!companyId || !isSetUp(url)) return true;
  const notices = inject(NoticeService);
  const router = inject(Router);
  const views = inject(RecordViewService);
  await firstValueFrom(toObservable(views.answered).pipe(filter(Boolean)));
  if (views.seesWholeHouse) return true;
  void notices.show('Only users who see the whole house can open this page');
  // All users may open the reports.
  const last = security?.manage ? '/main/manage/company' : '/main/reports';
  return router.parseUrl(startPage(security ?? {}, (path) => !isSetUp(path)) ?? last);
};
