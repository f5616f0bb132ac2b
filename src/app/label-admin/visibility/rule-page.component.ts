import { Component, computed, inject, input } from '@angular/core';
import type { Observable } from 'rxjs';

import type { ListSource } from '../../core/loaded-list';
import { NoticeService } from '../../core/notices/notice.service';
import type { Choice } from '../../labels/visibility/visibility.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { PagerComponent } from '../../shared/lists/pager.component';
import { Pages } from '../../shared/lists/pages';

/** What sets the rules about fields apart from those about panels. */
export interface Rules<Rule> {
  heading: string;
  addText: string;
  emptyText: string;
  list: ListSource<Rule>;
  /** Where the names in the cells come from. */
  nameLists: ListSource[];
  heads: string[];
  idOf: (rule: Rule) => number | undefined;
  /** What the rule shows, then its conditions. */
  cells: (rule: Rule) => string[];
  /** Opens the dialog; true once the rule is saved. */
  edit: (rule: Partial<Rule>) => Promise<boolean | undefined>;
  /** Gives what to tell the user. */
  remove: (rule: Rule) => Observable<string>;
}

/** The names of the chosen entries; an id whose name isn't known stands for itself. */
export const namesOf = (ids: readonly number[] | undefined, choices: readonly Choice[] | undefined): string =>
  (ids ?? []).map((id) => choices?.find((choice) => choice.id === id)?.name ?? id).join(', ');

/** The page that lists, opens and deletes rules of one kind. */
@Component({
  selector: 'app-rule-page',
  imports: [listParts, LoadFailureComponent, PagerComponent],
  templateUrl: './rule-page.component.html',
  styles: ':host { display: contents; } .any { color: var(--mat-sys-on-surface-variant); }',
})
export class RulePageComponent<Rule extends object> {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  /** What was chosen for a new rule is offered again until it is saved. */
  #newRule: Partial<Rule> = {};

  readonly rules = input.required<Rules<Rule>>();

  protected readonly pages = new Pages(() => this.rules().list.rows(), 15, { keepsPage: true });
  protected readonly shown = computed(() =>
    this.pages.shown().map((rule) => ({ rule, id: this.rules().idOf(rule), cells: this.rules().cells(rule) })),
  );

  async open(rule: Rule | Partial<Rule> = this.#newRule): Promise<void> {
    const isSaved = await this.rules().edit(rule);
    if (isSaved && rule === this.#newRule) this.#newRule = {};
  }

  async remove(rule: Rule, name: string): Promise<void> {
    if (!(await this.#dialogs.confirm({ message: `Delete the rule for ${name}?` }))) return;
    this.rules().remove(rule).subscribe(this.#notices.outcome());
  }
}
