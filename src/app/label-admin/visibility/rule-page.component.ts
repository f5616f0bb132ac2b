import { Component, computed, inject, input } from '@angular/core';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { ListSource } from '../../core/requests/loaded-list';
import type { Choice } from '../../labels/visibility/visibility.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { Pages } from '../../shared/lists/pages';

/** The differences between the list of rules for fields and that for panels. */
export interface Rules<Rule> {
  heading: string;
  addText: string;
  emptyText: string;
  list: ListSource<Rule>;
  /** The lists from which the names in the cells come. */
  nameLists: ListSource[];
  heads: string[];
  idOf: (rule: Rule) => number | undefined;
  /** The texts of the cells: what the rule shows, and then its conditions. */
  cells: (rule: Rule) => string[];
  /** Opens the dialog of a rule. Returns true if the rule was saved. */
  edit: (rule: Partial<Rule>) => Promise<boolean | undefined>;
  /** Deletes a rule, and emits the text of the notice for the user. */
  remove: (rule: Rule) => Observable<string>;
}

/** The names of the chosen entries. If a name isn't known, the id is shown. */
export const namesOf = (ids: readonly number[] | undefined, choices: readonly Choice[] | undefined): string =>
  (ids ?? []).map((id) => choices?.find((choice) => choice.id === id)?.name ?? id).join(', ');

/** The list of visibility rules, in which rules can be added, opened and deleted. */
@Component({
  selector: 'app-rule-page',
  imports: [listParts],
  templateUrl: './rule-page.component.html',
  styles: ':host { display: contents; } .any { color: var(--mat-sys-on-surface-variant); }',
})
export class RulePageComponent<Rule extends object> {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  /** The input for a new rule. It is offered again until the rule is saved. */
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
