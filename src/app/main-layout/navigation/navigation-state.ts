import { computed, inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { catchError, map, of, startWith, switchMap, timer } from 'rxjs';

import { AppServerService } from '../../core/app-server.service';
import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import { TranslationService } from '../../core/translation.service';
import { LabelChanges } from '../../labels/label-changes';
import { RecordViewService } from '../../record-views/record-view.service';
import { BadgeCountService } from '../badges/badge-count.service';
import { navigation, type NavigationSection } from './navigation';

const longestWait = 2000;

/**
 * The drawer's entries; nothing until what decides about them has arrived or had two seconds for that, so that they don't move
 * under the pointer. Record views that come later still find their place kept.
 */
export function injectNavigation(): Signal<NavigationSection[] | undefined> {
  const appServer = inject(AppServerService);
  const config = inject(ConfigService);
  const login = inject(LoginService);

  // These are asked first: browsers send only a few requests at a time.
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
  /** Known once it has waited enough. */
  const viewsAreLate = toSignal(timer(longestWait).pipe(map(() => !hasViews())));

  return computed(() => {
    const complete = hasViews() && settings() && hasBuildings() !== undefined;
    if (!complete && viewsAreLate() === undefined) return undefined;
    // For a user who is limited to a company, they decide about the other entries too.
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
