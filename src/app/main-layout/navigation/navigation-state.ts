import { computed, inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { catchError, map, of, startWith, switchMap, timer } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { LabelChanges } from '../../labels/label-changes';
import { RecordViewService } from '../../record-views/record-view.service';
import { BadgeCountService } from '../badges/badge-count.service';
import { navigation, type NavigationSection } from './navigation';

const longestWait = 2000;

/**
 * The entries of the navigation. Undefined until everything that decides about them is loaded, but for two seconds at most. So
 * entries don't move while the user is about to click. For record views that load later, space is reserved.
 */
export function injectNavigation(): Signal<NavigationSection[] | undefined> {
  const appServer = inject(AppServerService);
  const config = inject(ConfigService);
  const login = inject(LoginService);

  // These are requested first, because browsers send only a few requests at the same time.
  config.get();
  const hasBuildings = toSignal(
    inject(LabelChanges).pipe(
      startWith(undefined),
      switchMap(() =>
        appServer.getURL<{ tagId?: number }>(`/tagging/getBuildingTag?customerId=${login.user.customerId}`).pipe(
          map(({ tagId }) => Boolean(tagId)),
          catchError(() => of(false)),
        ),
      ),
    ),
  );
  const views = inject(RecordViewService);
  const words = toSignal(
    inject(TranslationService).translationItems.pipe(
      map((entries) => Object.fromEntries(entries.map(({ key, value }) => [key, value]))),
    ),
    { initialValue: {} },
  );
  const settings = toSignal(config.settingUpdate);
  const badges = inject(BadgeCountService);
  const hasViews = computed(() => views.answered() || views.recordViews.length > 0);
  /** Whether the record views are still missing after the longest waiting time. */
  const viewsAreLate = toSignal(timer(longestWait).pipe(map(() => !hasViews())));

  return computed(() => {
    const complete = hasViews() && settings() && hasBuildings() !== undefined;
    if (!complete && viewsAreLate() === undefined) return undefined;
    // For users who are limited to one company, the record views also decide about the other entries, so all entries wait for
    // them.
    if (!hasViews() && login.user.companyId) return undefined;
    return navigation({
      security: login.user.security ?? {},
      recordViews: hasViews() ? views.recordViews : undefined,
      viewsAreLate: viewsAreLate() && !login.user.companyId,
      seesWholeHouse: views.seesWholeHouse,
      counts: badges.badgeCounts,
      words: words(),
      hasBuildings: Boolean(hasBuildings()),
      setting: (name) => config.check(name),
      isOn: (name) => config.isOn(name),
    });
  });
}
