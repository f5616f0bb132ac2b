/*
 * Links expense templates to schedules for one record and creates the expenses that fall due from
 * them. The links load only once the panel has been opened, and again when the record changes or a
 * change asks for it. Each loaded entry is turned into a row whose actions depend on its check.
 * Linking, removing and creating go through `change.send`, while a preview opens the full expense
 * form. Created expenses are reported through an output, so that the host can reload its own list.
 */
import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { tap } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { InvoiceItemAssigneeComponent } from '../../invoice-item-form/invoice-item-assignee.component';
import { InvoicesService } from '../../invoices/invoices.service';
import {
  injectScheduleChange,
  SchedulePanelComponent,
  type ShownLink,
  shownSpan,
} from '../../invoices/schedules/schedule-panel.component';
import { GuestSelectComponent } from '../../records/guest-select.component';
import { RoomSelectComponent } from '../../rooms/room-select.component';
import { shownDate } from '../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { optional, preset, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { emptyAllOnceAdded } from '../../shared/forms/next-entry';
import { shownMoney } from '../../shared/money/money.model';
import type { ExpenseRecordIds, ScheduledExpense, ScheduledExpenseCheck } from '../expense.model';
import { ExpenseService } from '../expense.service';
import { previewedJournal } from './previewed-journal';

const expenseFormFullDialog = lazyDialog(() => import('../form/expense-form-full.component'));

/**
 * A finished schedule has no next expense, so only the first four facts remain: spreading `false`
 * adds nothing.
 */
const factsOf = (check: ScheduledExpenseCheck) => ({
  Assigned: check.assignedRecord,
  'Expense Type': check.ratetypename,
  'Base Price': shownMoney(check.baseprice),
  'Expense start/End date': shownSpan(check.expensestartdate, check.expenseenddate),
  ...(!check.finished && {
    'Next expense create date': shownDate(check.nextexpensecreatedate),
    'Start/End Date': shownSpan(check.nextexpensedate, check.nextexpenseenddate),
    Quantity: check.quantity,
    'Estimated Price': shownMoney(check.estimatedPrice),
  }),
});

/** Shows the expense templates that are linked to a record's schedules, with a preview of the next expense of each. */
@Component({
  selector: 'app-expense-schedule-link',
  imports: [formParts, GuestSelectComponent, InvoiceItemAssigneeComponent, RoomSelectComponent, SchedulePanelComponent],
  templateUrl: './expense-schedule-link.component.html',
})
export class ExpenseScheduleLinkComponent {
  /**
   * The arrow function delays the lookup of #refresh's fields, such as `scheduled`, which are
   * initialised further down.
   */
  protected readonly change = injectScheduleChange(() => this.#refresh());
  readonly #dialogs = injectDialogs();
  readonly #service = inject(ExpenseService);
  protected readonly invoices = inject(InvoicesService);

  readonly recordsIds = input.required<ExpenseRecordIds>();
  readonly expenseCreated = output<unknown>();

  protected readonly templates = new LoadedList(() => this.#service.getExpenseTemplates());
  readonly scheduled = new LoadedList((ids: ExpenseRecordIds) => this.#service.getScheduledExpenses(ids));
  /**
   * Maps each entry to a row for the panel. A valid, unfinished check offers both create and
   * preview. A finished one still shows its facts but has neither action, and an invalid one shows
   * no facts either. Removing is possible in each case.
   */
  protected readonly links = computed(() =>
    this.scheduled.rows().map((entry): ShownLink => {
      const check = entry.validation;
      const hasNext = check.valid && !check.finished;
      const preview = hasNext ? () => this.preview(entry) : undefined;
      return {
        id: entry.lnkexpensetemplatescheduleId,
        template: entry.expensetemplatename,
        templateAddress: `/main/invoices/expenses/templates/${entry.expensetemplateId}`,
        schedule: entry.invoiceitemschedulename,
        scheduleId: entry.scheduleId,
        create: hasNext ? () => this.create(entry) : undefined,
        remove: () => this.remove(entry),
        checks: [{ ...check, facts: check.valid ? factsOf(check) : undefined, preview }],
      };
    }),
  );
  readonly form = new FormGroup({
    expensetemplateId: required<number>(),
    scheduleId: required<number>(),
    assignToSelf: preset(true),
    assignedcustomerguestinstanceId: optional<number>(),
    assignedcustomertabletId: optional<number>(),
  });
  /**
   * valueChanges is silent until the first change, so the initial value covers the time before it.
   */
  protected readonly link = toSignal(this.form.valueChanges, { initialValue: this.form.value });
  /**
   * True if the user turned off assignToSelf but chose neither a guest nor a room. It isn't part
   * of the form's validity, so `submit` checks it separately.
   */
  protected readonly lacksAssignee = computed(() => {
    const { assignToSelf, assignedcustomerguestinstanceId, assignedcustomertabletId } = this.link();
    return !assignToSelf && !assignedcustomerguestinstanceId && !assignedcustomertabletId;
  });
  /**
   * Set on the first opening and kept from then on. Before that, a change of record loads nothing.
   */
  #isOpen = false;

  constructor() {
    // Runs again only for a new record. Signals read inside `untracked`, for example while
    // loading, would otherwise restart the effect. The old rows are cleared first, so that links
    // of the previous record don't stay on screen.
    effect(() => {
      this.recordsIds();
      untracked(() => {
        this.scheduled.clear();
        this.form.reset();
        if (this.#isOpen) this.#refresh();
      });
    });
  }

  protected opened(): void {
    this.#isOpen = true;
    this.templates.load();
    this.invoices.getInvoiceItemSchedules();
    this.#refresh();
  }

  protected clearAssignee(): void {
    this.form.patchValue({ assignedcustomerguestinstanceId: null, assignedcustomertabletId: null });
  }

  protected async submit(): Promise<void> {
    // Marks the controls so that errors show on fields the user never visited.
    this.form.markAllAsTouched();
    this.form.markAllAsDirty();
    if (this.form.invalid || this.lacksAssignee()) return;
    // Both are read before the request, so a change of record while it runs can't alter what is
    // sent.
    const [link, own] = [this.form.getRawValue(), this.recordsIds()];
    // With assignToSelf, the record's own three ids become the assignee. Otherwise the chosen
    // guest id stays as it is in `link`, and the building is set to null.
    const assigned = link.assignToSelf
      ? {
          assignedcustomerguestinstanceId: own.customerguestinstanceId,
          assignedcustomertabletId: own.customertabletId,
          assignedtagvalueId: own.tagvalueId,
        }
      : { assignedcustomertabletId: link.assignedcustomertabletId || null, assignedtagvalueId: null };
    // `assigned` must follow `link` to override its assignee fields. `own` then adds the record's
    // ids under their own keys.
    const request = () => this.#service.linkExpenseTemplateSchedule({ ...link, ...assigned, ...own });
    const empty = emptyAllOnceAdded(this.form);
    // After a failure the form keeps its values, so that the user can try again.
    if (await this.change.send(request, 'Template Scheduled')) empty();
  }

  /**
   * Unlinking uses the same service call as linking, marked by `unlink`.
   */
  protected remove({ lnkexpensetemplatescheduleId }: ScheduledExpense): void {
    const request = () => this.#service.linkExpenseTemplateSchedule({ unlink: true, lnkexpensetemplatescheduleId });
    void this.change.send(request, 'Schedule Removed');
  }

  /**
   * A success emits the server's reply, a failure emits undefined.
   */
  protected create({ lnkexpensetemplatescheduleId, validation }: ScheduledExpense): void {
    const request = () =>
      this.#service
        .createExpenseFromScheduledTemplate(lnkexpensetemplatescheduleId, validation.nextexpensedate)
        .pipe(tap((reply) => this.expenseCreated.emit(reply)));
    // Emits after a failure too: a colleague may have created the expense, or only the reply was lost.
    void this.change.send(request, 'Expense Created').then((isMade) => isMade || this.expenseCreated.emit(undefined));
  }

  protected async preview(entry: ScheduledExpense): Promise<void> {
    // A dialog closed without a result changed nothing, so nothing is reloaded or reported.
    if (!(await this.#dialogs.open(expenseFormFullDialog, previewedJournal(entry)))) return;
    this.#refresh();
    this.expenseCreated.emit(undefined);
  }

  #refresh(): void {
    // Without any id there is no record to ask for, and no request is sent.
    if (Object.values(this.recordsIds()).some(Boolean)) this.scheduled.load(this.recordsIds());
  }
}
