/*
 * Shows how often the actions of each rule ran in a period, with the rows of a rule together. A
 * change of `period` triggers the effect that loads the report, and byRule groups the rows before
 * they reach the list. The page can stay open overnight: the default period moves on with the day,
 * but one that the user chose stays.
 */
import { Component, effect, inject, signal } from '@angular/core';
import { map } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { onNewDay } from '../../shared/dates/passing-days';
import { listParts } from '../../shared/lists/list-parts';
import { type Period, WorkflowEngineService } from '../workflow-engine.service';
import type { WorkflowReportRow } from '../workflow-lists.model';
import { PeriodFieldComponent, sinceYesterday } from './period-field.component';

/**
 * Rows for the rules 7, 9 and 7 give two groups, rule 7 with two actions and rule 9 with one, in
 * the order in which the rules first appear. A group has at least one row, so `actions[0]` exists;
 * it lends the group the rule's id and name.
 */
const byRule = (rows: WorkflowReportRow[]) =>
  [...Map.groupBy(rows, (row) => row.transactionworkflowId).values()].map((actions) => ({ ...actions[0]!, actions }));

/** Shows how often each action of each rule has run. */
@Component({
  selector: 'app-workflowengine-report',
  imports: [listParts, PeriodFieldComponent],
  template: `
    <app-list-page
      heading="Workflow Engine Report"
      what="runs"
      icon="bolt"
      emptyHeading="No rule ran on these days"
      emptyText="Choose other days to see what the rules did."
      [list]="groups"
    >
      <app-period-field pageSearch label="Report Timeframe" [(period)]="period" />
      <app-table class="small">
        <thead>
          <tr>
            <th class="rule">Rule</th>
            <th>Action</th>
            <th class="figure">Ran</th>
          </tr>
        </thead>
        <tbody>
          @for (group of groups.rows(); track group.transactionworkflowId) {
            @for (action of group.actions; track $index) {
              <tr [class.continued]="!$last">
                <td>
                  <a
                    class="opens"
                    [routerLink]="['../history', group.transactionworkflowId, period()]"
                    [tabIndex]="$first ? 0 : -1"
                  >
                    <span [class.cdk-visually-hidden]="!$first">{{ group.transactionworkflowname }}</span>
                  </a>
                </td>
                <td>{{ action.workflowactionname }}</td>
                <td class="figure">{{ action.runCount }}</td>
              </tr>
            }
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
  styles: `
    app-table.small {
      --row-height: 2.5rem;
      --cell-padding: 0.75rem;

      max-width: var(--form-width);
    }
    .rule {
      width: 34%;

      @media (width <= 37.5em) {
        width: 55%;
      }
    }
    .continued > td {
      border-bottom: 0;
    }
  `,
})
export class WorkflowEngineReportComponent {
  readonly #engine = inject(WorkflowEngineService);

  protected readonly period = signal(sinceYesterday());
  protected readonly groups = new LoadedList((period: Period) => this.#engine.getMainReport(period).pipe(map(byRule)));

  constructor() {
    effect(() => this.groups.load(this.period()));
    // Remembers the default period as an object, to recognise it later by identity.
    let recent = this.period();
    onNewDay(() => {
      // The objects are the same only until the user chooses other days, since the period field
      // sets a new object only for different dates. Updating `recent` in the same step lets the
      // comparison work on the following day too.
      if (this.period() === recent) this.period.set((recent = sinceYesterday()));
    });
  }
}
