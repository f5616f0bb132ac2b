import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  untracked,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatAnchor, MatButton, MatFabAnchor } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { Router, RouterLink } from '@angular/router';
import { type Subscription } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { UserConfigService } from '../../core/user-config.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { RecordsService } from '../../records/records.service';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { PageComponent } from '../../shared/page/page.component';
import { ActiveFilterComponent } from './active-filter.component';
import { RecordDisplay } from './record-display.service';
import { RecordListComponent } from './record-list.component';
import { RecordSearchBarComponent } from './record-search-bar.component';

/** The stays of one record view, or the contacts. */
@Component({
  selector: 'app-records',
  imports: [
    ActiveFilterComponent,
    EmptyStateComponent,
    MatAnchor,
    MatButton,
    MatFabAnchor,
    MatIcon,
    PageComponent,
    RecordListComponent,
    RecordSearchBarComponent,
    RouterLink,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './records.page.html',
  styleUrl: './records.page.scss',
})
export class RecordsComponent {
  readonly #views = inject(RecordViewService);
  readonly records = inject(RecordsService);
  readonly display = inject(RecordDisplay);
  readonly narrow = injectNarrowScreen();

  /** "contacts", or nothing for stays. */
  readonly type = input<string>();
  /** The record view. */
  readonly id = input<string>();
  readonly list = toSignal(this.records.records, { requireSync: true });
  readonly checked = toSignal(this.records.checkedList, { requireSync: true });
  readonly waiting = computed(() => this.records.loading || Boolean(this.id() && !this.#views.answered()));
  readonly heading = computed(() => {
    const title = this.display.listTitle();
    if (this.list().length || !(this.waiting() || this.records.failure)) return `${title} (${this.records.totalCount})`;
    return this.waiting() ? `${title} (…)` : title;
  });
  readonly view = computed(() =>
    this.#views.recordViews.find((view) => view.customerrecordviewId === Number(this.id())),
  );
  readonly emptyText = computed(() => {
    if (this.records.contacts) return 'There is no active contact yet.';
    const view = this.view();
    return view ? `No stay has a status that "${view.recordViewName}" lists.` : 'There is no stay yet.';
  });

  /** Stays are entered in a record view. */
  readonly newRecord = computed(() => {
    if (this.records.contacts) return '/main/records/contacts/new';
    const view = this.records.activeRecordViewId;
    return view ? `/main/records/${view}/list/new` : '/main/records/guest/new';
  });

  constructor() {
    inject(ConfigService).get();
    inject(UserConfigService).getSettings();
    inject(DestroyRef).onDestroy(() => this.records.resetCheckedList());
    const navigation = inject(Router).currentNavigation();
    let isBack = navigation?.trigger === 'popstate' || Boolean(navigation?.extras.state?.['back']);
    effect((onCleanup) => {
      const [contacts, view] = [this.type() === 'contacts', Number(this.id()) || undefined];
      const reloads = untracked(() => this.#open(contacts, view, isBack));
      isBack = false;
      onCleanup(() => reloads?.unsubscribe());
    });
  }

  /** A view's stays are asked for once the user's views are known, and again whenever those were loaded anew. */
  #open(contacts: boolean, view: number | undefined, isBack: boolean): Subscription | undefined {
    this.records.contacts = contacts;
    this.records.activeRecordViewId = view;
    const load = () => this.records.getRecords({ customerrecordviewId: view });
    if (isBack) this.records.comeBack({ customerrecordviewId: view });
    else if (!view || this.#views.recordViews.length) load();
    return view ? this.#views.getRecoredViews.subscribe(load) : undefined;
  }
}
