/*
 * Shows the task templates, lets the user filter and reorder them, and saves the new order. The
 * service holds the rows; `order` wraps them for sorting, and `list` filters what `order` gives.
 * The save callback refers back to `list`, which is declared after it; that works because the
 * callback runs only when an order is saved. Link types are looked up both for the filter choices
 * and for the text in each row.
 */
import { Component, computed, inject } from '@angular/core';
import { type Observable, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { failsWith } from '../../core/requests/newest';
import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import { orderParts } from '../../shared/lists/orderable';
import { Ordering } from '../../shared/lists/ordering';
import { active, all, inactive, statusChoices } from '../../shared/lists/status-filter';
import type { TaskTemplate } from '../task-template.model';
import { TaskTemplateService } from '../task-template.service';
import { injectLinkTypes } from './link-types';

/** The list of task templates. The task form offers them in the same order. */
@Component({
  selector: 'app-task-templates',
  imports: [listParts, orderParts],
  templateUrl: './task-templates.page.html',
})
export class TaskTemplatesComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(TaskTemplateService);
  readonly #linkTypes = injectLinkTypes();

  readonly order = new Ordering<TaskTemplate>(this.#service.templateList, {
    id: 'tasktemplateId',
    // Only the rows that pass the current filter are sent, in their new order. With rows A, B, C
    // and B filtered out, the request holds A, C.
    save: (rows): Observable<unknown> => {
      const shown = new Set(this.list.rows());
      return this.#service.saveTaskTemplateOrder(rows.filter((row) => shown.has(row))).pipe(
        tap(({ status, message }) => {
          // A reply can arrive normally and still carry another status in its body. Throwing turns
          // it into a failure of the stream, so its message isn't shown as a success.
          if (status !== 200) throw new Error(message);
          void this.#notices.show(message);
        }),
        failsWith(() => 'Error: Please try again'),
      );
    },
  });
  readonly list = new ListView(this.order, {
    storedAs: 'taskFilterOptions',
    filter: { filterVal: active, searchTemplate: '', tasktemplatelinktypeId: all },
    all: { filterVal: all },
    // All three conditions must hold. A template whose `active` is 0 gives false, which fits
    // `inactive` (false) but not `active` (true). An empty link type counts as no filter, the same
    // as `all`.
    fits: (template, { filterVal, searchTemplate, tasktemplatelinktypeId: type }) =>
      contains(searchTemplate, template.templatename) &&
      (filterVal === all || Boolean(template.active) === (filterVal !== inactive)) &&
      (!type || type === all || type === template.tasktemplatelinktypeId),
  });
  readonly statuses = statusChoices;
  readonly linkTypes = computed(() => [[all, 'All'], ...this.#linkTypes().map(({ value, text }) => [value, text])]);

  constructor() {
    this.#service.get();
  }

  linkTypeOf({ tasktemplatelinktypeId }: TaskTemplate): string | undefined {
    return this.#linkTypes().find(({ value }) => value === tasktemplatelinktypeId)?.text;
  }
}
