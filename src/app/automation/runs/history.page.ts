/*
 * Shows when the actions of one rule ran in a period, for whom, and which records were affected.
 * The inputs give the rule and the first period, and two effects load the data again when these
 * change. Each loaded run passes through linksOf, which adds the links for the "For" and
 * "Affected" columns, and the list view shows the extended rows. Links depend on the rights of the
 * login, so the same run can show a link to one user and plain text to another.
 */
import { Component, computed, effect, inject, input, linkedSignal, numberAttribute } from '@angular/core';

import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { type Access, contactPage } from '../../core/session/rights.model';
import { isOn } from '../../core/stored-values.model';
import { TranslationService } from '../../core/translation.service';
import { ModuleId } from '../../labels/label.model';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { type Period, WorkflowEngineService } from '../workflow-engine.service';
import type { WorkflowHistoryEntry } from '../workflow-lists.model';
import { PeriodFieldComponent, sinceYesterday } from './period-field.component';

/**
 * The name stands in brackets after the link's text, the page is the start of its path, and the
 * access is the right that the link needs.
 */
type Kind = [name: string, page: string, access: Access];

function linksOf(entry: WorkflowHistoryEntry, { guestWord, stayWord }: TranslationService, login: LoginService) {
  const stay: Kind = [guestWord, `/main/records/${stayWord}`, 'recordManager'];
  const contact: Kind = ['Contact', '/main/records/contact', contactPage];
  const task: Kind = ['Task', '/main/task', 'taskManager'];
  const invoice: Kind = ['Invoice', '/main/invoices', 'invoices'];
  // Maps the module of a run to the kind of its affected records. For the stay module, the two
  // flags decide between stay and contact, and stay wins if both are on. A module without an entry
  // gives undefined, so its records aren't listed.
  const affected: Record<number, Kind | undefined> = {
    [ModuleId.stay]: isOn(entry.guestRecord) ? stay : isOn(entry.contactRecord) ? contact : undefined,
    [ModuleId.task]: task,
    [ModuleId.room]: ['Room', '/main/administration/room', 'admin'],
    [ModuleId.invoice]: invoice,
  };
  // Returns a list of one or no link, so that callers can spread or flatten it. Without a kind or
  // an id, nothing is shown. A task with id 12 and the text "Clean" gives the path ['/main/task',
  // 12] and the text "Clean (Task)". If the login may not open the page, `path` is falsy and the
  // template shows only the text.
  const link = (kind: Kind | undefined, id?: number | null, text?: string | null) =>
    kind && id ? [{ path: login.may(kind[2]) && [kind[1], id], text: `${text ?? ''} (${kind[0]})` }] : [];
  // A run can concern several things at once, so `about` collects a link for each id that is
  // filled.
  return {
    about: [
      ...link(stay, entry.customerguestinstanceId, entry.guestName),
      ...link(contact, entry.guestmasterId, entry.contactName),
      ...link(task, entry.maintenanceId, entry.taskDescription),
      ...link(['Message', '/main/manage/messages/update', 'manage'], entry.customermessageId, entry.messageName),
      ...link(invoice, entry.invoiceId, entry.invoiceDescription),
    ],
    affected: (entry.records ?? []).flatMap(({ id, details }) => link(affected[entry.moduleId ?? 0], id, details)),
  };
}

/** Lists the runs of a rule's actions, with the records that were affected. */
@Component({
  selector: 'app-workflowengine-history',
  imports: [listParts, PeriodFieldComponent],
  template: `
    <app-list-page
      what="runs"
      icon="history"
      emptyHeading="This rule didn't run on these days"
      emptyText="Choose other days to see what it did."
      [heading]="rule.rows()[0]?.transactionworkflowname ?? 'History'"
      [list]="list"
    >
      <app-period-field pageSearch label="Report Timeframe" [(period)]="period" />
      <a pageActions matButton [routerLink]="['/main/automation/rule', id()]"><mat-icon svgIcon="edit" />Edit</a>
      @if (!list.failure()) {
        <app-load-failure aboveList what="rule" [lists]="[rule]" />
      }
      <app-table>
        <thead>
          <tr>
            <th>Action</th>
            <th>Ran At (UTC)</th>
            <th>For</th>
            <th>Affected</th>
          </tr>
        </thead>
        <tbody>
          @for (run of list.shown(); track $index) {
            <tr>
              <td>
                <b>{{ run.workflowactionname }}</b>
              </td>
              <td class="named">{{ run.createdDate | shownDate: 'plainMoment' : 'utc' }}</td>
              @for (links of [run.about, run.affected]; track $index) {
                <td class="named">
                  @for (link of links; track $index) {
                    @if (link.path) {
                      <a [routerLink]="link.path">{{ link.text }}</a>{{ $last ? '' : ', ' }}
                    } @else {
                      {{ link.text }}{{ $last ? '' : ', ' }}
                    }
                  }
                </td>
              }
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class WorkflowEngineHistoryComponent {
  readonly #engine = inject(WorkflowEngineService);
  readonly #login = inject(LoginService);
  readonly #translation = inject(TranslationService);

  /**
   * Turns "12" into 12. Text that isn't a number becomes NaN.
   */
  readonly id = input.required({ transform: numberAttribute });
  /**
   * The report page puts its period object into the link to this page, so these two names must
   * match the keys of Period.
   */
  readonly startdate = input<string>();
  readonly enddate = input<string>();

  /**
   * The period field can overwrite this value, but new dates in the inputs replace the user's
   * choice. Date.parse gives NaN for an empty or unreadable date, so if either one is missing, the
   * period falls back to yesterday and today.
   */
  protected readonly period = linkedSignal((): Period => {
    const [startdate = '', enddate = ''] = [this.startdate(), this.enddate()];
    return Date.parse(startdate) && Date.parse(enddate) ? { startdate, enddate } : sinceYesterday();
  });
  /**
   * Holds a single rule as a list, so the heading reads its first row and shows "History" until
   * there is one.
   */
  protected readonly rule = new LoadedList((id: number) => this.#engine.getWorkflowEngineRule(id));
  readonly #runs = new LoadedList((transactionworkflowId: number, period: Period) =>
    this.#engine.getDetailedReport({ transactionworkflowId, ...period }),
  );
  protected readonly list = new ListView(
    withRows(
      this.#runs,
      computed(() => this.#runs.rows().map((run) => ({ ...run, ...linksOf(run, this.#translation, this.#login) }))),
    ),
  );

  constructor() {
    // Two separate effects, so that a new period loads only the runs, while a new id loads the
    // rule as well.
    effect(() => this.rule.load(this.id()));
    effect(() => this.#runs.load(this.id(), this.period()));
  }
}
