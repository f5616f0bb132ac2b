import { afterRenderEffect, Component, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { MatInputModule } from '@angular/material/input';
import { map, type Observable, tap } from 'rxjs';

import { LoadedList } from '../../core/loaded-list';
import { NoticeService } from '../../core/notices/notice.service';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { checkSeen } from '../../shared/forms/saved-meanwhile';
import { TakesFocusDirective } from '../../shared/forms/takes-focus.directive';
import { listParts } from '../../shared/lists/list-parts';
import { orderParts } from '../../shared/lists/orderable';
import { type Move, moveStep, Ordering } from '../../shared/lists/ordering';
import { AdminConfigService } from './admin-config.service';
import type { NavMenuItem } from './configuration.model';
import { type ShownNavGroup, shownNavGroups, sortDataOf } from './nav-groups';

/** The groups of the guest app's navigation, and the order of groups and entries. */
@Component({
  selector: 'app-config-nav-menu',
  imports: [formParts, listParts, MatExpansionModule, MatInputModule, orderParts, TakesFocusDirective],
  templateUrl: './nav-menu.component.html',
  styleUrl: './nav-menu.component.scss',
})
export class ConfigNavMenuComponent {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);
  readonly #loaded = new LoadedList(() => this.#config.getNavMenuItems().pipe(map(shownNavGroups)));

  readonly navMenuList = new Ordering<ShownNavGroup>(this.#loaded, {
    id: 'navGroupId',
    save: (groups) => this.#saveOrder(groups),
  });
  /** The group whose title is being changed. */
  readonly edited = signal<number | undefined>(undefined);
  protected readonly titleBox = viewChild<ElementRef<HTMLInputElement>>('titleBox');

  readonly newNavMenu = new FormGroup({ title: required() });
  readonly editor = new Editor({
    form: this.newNavMenu,
    save: ({ title }) => this.#config.saveNavGroups({ navGroupTitle: title! }).pipe(this.#telling('Nav Group Added')),
    saved: () => {
      this.editor.startOver();
      this.#loaded.load();
    },
  });

  constructor() {
    this.#loaded.load();
    afterRenderEffect(() => this.titleBox()?.nativeElement.select());
  }

  orderEntries(group: ShownNavGroup, move: Move<NavMenuItem>): void {
    const step = moveStep('key', move);
    this.#change(
      group,
      ({ children }) => ({ children: step(children) }),
      (groups) => this.#saveOrder(groups),
    );
  }

  rename(group: ShownNavGroup, navGroupTitle: string): void {
    this.#change(
      group,
      () => ({ navGroupTitle }),
      (groups, before) => {
        const isIt = ({ navGroupId }: ShownNavGroup) => navGroupId === group.navGroupId;
        checkSeen(group.navGroupTitle, { navGroupTitle }, group, before.find(isIt)!);
        const renamed = groups.find(isIt)!;
        return this.#config.updateNavGroup(renamed).pipe(this.#telling('Group Title Update'));
      },
    );
  }

  #change(
    row: ShownNavGroup,
    changed: (group: ShownNavGroup) => Partial<ShownNavGroup>,
    save: (groups: ShownNavGroup[], before: ShownNavGroup[]) => Observable<unknown>,
  ): void {
    const step = (groups: ShownNavGroup[]) =>
      groups.map((one) => (one.navGroupId === row.navGroupId ? { ...one, ...changed(one) } : one));
    this.navMenuList.change({ row, step, save });
  }

  #saveOrder(groups: ShownNavGroup[]): Observable<unknown> {
    return this.#config.saveSortedNav({ sortData: sortDataOf(groups) }).pipe(this.#telling('Nav Menu Order Saved'));
  }

  #telling(notice: string) {
    return tap(() => void this.#notices.show(notice));
  }
}
