/*
 * Lists the navigation groups with their entries, lets users reorder both and adds new groups.
 * Server data passes through shownNavGroups into the loaded list, which navMenuList wraps for
 * ordering. Moving a group and moving an entry both end in #saveOrder, which sends the resulting
 * order as one flat list of entries.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { map, type Observable, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { basedOn } from '../../core/requests/version.model';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { listParts } from '../../shared/lists/list-parts';
import { orderParts } from '../../shared/lists/orderable';
import { type Move, moveStep, Ordering } from '../../shared/lists/ordering';
import { AdminConfigService } from './admin-config.service';
import type { NavMenuItem } from './configuration.model';
import { NavGroupTitleComponent } from './nav-group-title.component';
import { type ShownNavGroup, shownNavGroups, sortDataOf } from './nav-groups';

/** Manages the groups of the guest app's navigation, and the order of groups and entries. */
@Component({
  selector: 'app-config-nav-menu',
  imports: [formParts, listParts, MatExpansionModule, NavGroupTitleComponent, orderParts, TakesFocusDirective],
  templateUrl: './nav-menu.component.html',
  styleUrl: './nav-menu.component.scss',
})
export class ConfigNavMenuComponent {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);
  protected readonly loaded = new LoadedList(() => this.#config.getNavMenuItems().pipe(map(shownNavGroups)));

  readonly navMenuList = new Ordering<ShownNavGroup>(this.loaded, {
    id: 'navGroupId',
    save: (groups) => this.#saveOrder(groups),
  });
  protected readonly newest = () => this.loaded.newest();

  readonly newNavMenu = new FormGroup({ title: required() });
  readonly editor = new Editor({
    form: this.newNavMenu,
    save: ({ title }) => this.#config.saveNavGroups({ navGroupTitle: title! }).pipe(this.#telling('Nav Group Added')),
    next: () => ({}),
    // Loads again instead of appending, since the request sends just a title. The new group's id
    // has to come from the server, and its place is worked out by shownNavGroups.
    saved: () => this.loaded.load(),
  });

  constructor() {
    this.loaded.load();
  }

  /**
   * Replaces the children of one group and passes the other groups on as they are. The group is
   * matched by id and not by reference, so the step also works on a list with newer group objects.
   * "Ungrouped" is found by its null id.
   */
  orderEntries(group: ShownNavGroup, move: Move<NavMenuItem>): void {
    const step = moveStep('key', move);
    this.navMenuList.change({
      row: group,
      step: (groups) =>
        groups.map((current) =>
          current.navGroupId === group.navGroupId ? { ...current, children: step(current.children) } : current,
        ),
      save: (groups) => this.#saveOrder(groups),
    });
  }

  /**
   * sortDataOf gives one record per entry, in shown order: group 5 with entries a and b, then
   * group 3 with c, become a-5, b-5, c-3. A group without entries adds no record, so its position
   * isn't part of the request.
   */
  #saveOrder(groups: ShownNavGroup[]): Observable<unknown> {
    return this.#config
      .saveSortedNav(basedOn(groups, { sortData: sortDataOf(groups) }))
      .pipe(this.#telling('Nav Menu Order Saved'));
  }

  /**
   * Returns an operator, so the notice appears when the request emits and not when it is built. A
   * failed request passes through without it.
   */
  #telling(notice: string) {
    return tap(() => void this.#notices.show(notice));
  }
}
