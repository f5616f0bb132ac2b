/*
 * Searches the log of user sign-ins by module, user and period. `submit` turns the form into a
 * filter and loads the log with it, and `list` shows the result in portions. The constructor calls
 * the same method, so the page opens with a first search that uses the form's initial values. The
 * names of the modules come from a separate request.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import type { DateTime } from 'luxon';
import { map } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { type UserActionLogFilter, UserSecurityService } from '../../core/user-security.service';
import { ownZone } from '../../shared/dates/day-texts';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { ListEndComponent } from '../../shared/lists/list-end.component';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';
import { UserSelectComponent } from '../../shared/pickers/user-select.component';
import { mostSignIns } from './action-log.model';
import { SessionVisitsComponent } from './session-visits.component';

/** Lists all sign-ins, each with the pages that the user opened. */
@Component({
  selector: 'app-user-tracking',
  imports: [
    formParts,
    ListEndComponent,
    ListStateComponent,
    MatExpansionModule,
    SessionVisitsComponent,
    ShownDatePipe,
    UserSelectComponent,
  ],
  templateUrl: './user-tracking.page.html',
  styles: `
    p {
      margin: 0 0 0.5rem;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class UserTrackingComponent {
  readonly #security = inject(UserSecurityService);
  readonly #logs = new LoadedList((filter: UserActionLogFilter) => this.#security.getUserActionLogs(filter));

  /**
   * If the reply has no modules, the list is empty instead of undefined.
   */
  readonly modules = new LoadedList(() =>
    this.#security.userTrackingMetadata().pipe(map(({ modules }) => modules ?? [])),
  );
  /**
   * The view shows 25 sign-ins at once, which is separate from `mostSignIns`, the limit of a
   * reply.
   */
  readonly list = new ListView(this.#logs, { atOnce: 25 });
  readonly mostSignIns = mostSignIns;
  /**
   * Despite its name, `userIds` holds one id.
   */
  readonly form = new FormGroup({
    module: optional<string[]>(),
    userIds: optional<number>(),
    start: optional<DateTime>(),
    end: optional<DateTime>(),
  });

  constructor() {
    this.submit();
    this.modules.load();
  }

  submit(): void {
    // An invalid form sends nothing. Its fields are marked as touched so that their errors become
    // visible, and the previous result stays.
    if (this.form.invalid) return this.form.markAllAsTouched();
    const { module, userIds, start, end } = this.form.getRawValue();
    // One date is enough for a period: with only a start, `end` is null. Without both dates the
    // filter gets an empty object.
    const timeframe = start || end ? { start: start?.toISO() ?? null, end: end?.toISO() ?? null } : {};
    this.#logs.load({ module, userIds, timeframe, ...ownZone() });
  }
}
