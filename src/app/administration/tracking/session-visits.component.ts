/*
 * Shows the visits of one session in a table that can be sorted by each column. The parent passes
 * the visits, and `ListView` turns them into the rows that the template shows. Three columns get
 * their own sort values, because they can be empty.
 */
import { Component, input } from '@angular/core';

import type { UserLoginLog } from '../../core/user-security.service';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';

/**
 * The type of one entry is taken from the log type, so it follows changes there.
 */
type Visit = UserLoginLog['list'][number];

/** Sorts missing values after all others: last in ascending order, first in descending order. */
const orGreatest = (column: keyof Visit) => (visit: Visit) =>
  visit[column] && visit[column] !== '0' ? visit[column] : '\uffff';

/** Lists the pages that a user opened during one session. */
@Component({
  selector: 'app-session-visits',
  imports: [listParts],
  template: `
    <app-table [list]="list">
      <thead>
        <tr>
          <th sortBy="url">URL</th>
          <th sortBy="module">Module</th>
          <th sortBy="submodule">Submodule</th>
          <th sortBy="action">Action</th>
          <th sortBy="id">ID</th>
          <th sortBy="accessedOn">Accessed On</th>
        </tr>
      </thead>
      <tbody>
        @for (visit of list.shown(); track visit) {
          <tr>
            <td>
              <a class="opens" [routerLink]="visit.url">{{ visit.url }}</a>
            </td>
            <td>{{ visit.module }}</td>
            <td>{{ visit.submodule }}</td>
            <td>{{ visit.action }}</td>
            <td [class.named]="visit.id">{{ visit.id }}</td>
            <td>{{ visit.accessedOn | shownDate: 'moment' }}</td>
          </tr>
        }
      </tbody>
    </app-table>
  `,
})
export class SessionVisitsComponent {
  readonly visits = input.required<Visit[]>();

  readonly list = new ListView(this.visits, {
    staysSorted: true,
    sortValues: { submodule: orGreatest('submodule'), action: orGreatest('action'), id: orGreatest('id') },
  });
}
