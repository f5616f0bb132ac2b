import { ChangeDetectionStrategy, Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, type FormGroupDirective } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatExpansionModule } from '@angular/material/expansion';
import { type Observable, tap } from 'rxjs';

import { LoadedList } from '../../core/loaded-list';
import { InvoiceItemAssigneeComponent } from '../../invoice-item-form/invoice-item-assignee.component';
import { InvoicesService } from '../../invoices/invoices.service';
import { ScheduledTemplateComponent } from '../../invoices/scheduled-template.component';
import { GuestSelectComponent } from '../../records/guest-select.component';
import { RoomSelectComponent } from '../../rooms/room-select.component';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { optional, preset, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { keepUnsaved } from '../../shared/forms/unsaved-input';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { MoneyPipe } from '../../shared/money/money.pipe';
import type { ExpenseRecordIds, ScheduledExpense } from '../expense.model';
import { ExpenseService } from '../expense.service';
import { injectExpenseActions } from '../form/expense-actions';
import { previewedJournal } from './previewed-journal';

/** The templates from which a record's expenses are made on a schedule, each with its next one as the server sees it. */
@Component({
  selector: 'app-expense-schedule-link',
  imports: [
    formParts,
    GuestSelectComponent,
    InvoiceItemAssigneeComponent,
    LoadFailureComponent,
    MatButton,
    MatExpansionModule,
    MoneyPipe,
    RoomSelectComponent,
    ScheduledTemplateComponent,
    ShownDatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'panels' },
  templateUrl: './expense-schedule-link.component.html',
  styleUrl: '../../invoices/schedule-panel.scss',
})
export class ExpenseScheduleLinkComponent {
  readonly #actions = injectExpenseActions();
  readonly #dialogs = injectDialogs();
  readonly #service = inject(ExpenseService);
  protected readonly invoices = inject(InvoicesService);

  readonly recordsIds = input.required<ExpenseRecordIds>();
  readonly expenseCreated = output<unknown>();

  protected readonly templates = new LoadedList(() => this.#service.getExpenseTemplates());
  readonly scheduled = new LoadedList((ids: ExpenseRecordIds) => this.#service.getScheduledExpenses(ids));
  readonly form = new FormGroup({
    expensetemplateId: required<number>(),
    scheduleId: required<number>(),
    assignToSelf: preset(true),
    assignedcustomerguestinstanceId: optional<number>(),
    assignedcustomertabletId: optional<number>(),
  });
  readonly #events = toSignal(this.form.events);
  protected readonly link = computed(() => (this.#events(), this.form.getRawValue()));
  protected readonly lacksAssignee = computed(() => {
    const { assignToSelf, assignedcustomerguestinstanceId, assignedcustomertabletId } = this.link();
    return !assignToSelf && !assignedcustomerguestinstanceId && !assignedcustomertabletId;
  });
  #isOpen = false;
  #isSending = false;

  constructor() {
    keepUnsaved(() => Boolean(this.link().expensetemplateId || this.link().scheduleId));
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

  protected async submit(shown: FormGroupDirective): Promise<void> {
    this.form.markAllAsTouched();
    if (this.form.invalid || this.lacksAssignee()) return;
    const [link, own] = [this.form.getRawValue(), this.recordsIds()];
    const assigned = link.assignToSelf
      ? {
          assignedcustomerguestinstanceId: own.customerguestinstanceId,
          assignedcustomertabletId: own.customertabletId,
          assignedtagvalueId: own.tagvalueId,
        }
      : { assignedcustomertabletId: link.assignedcustomertabletId || null, assignedtagvalueId: null };
    const request = this.#service.linkExpenseTemplateSchedule({ ...link, ...assigned, ...own });
    // A form that is only emptied still counts as submitted, and would show its empty fields as mistakes.
    if (await this.#change(request, 'Template Scheduled')) shown.resetForm();
  }

  protected remove({ lnkexpensetemplatescheduleId }: ScheduledExpense): void {
    const request = this.#service.linkExpenseTemplateSchedule({ unlink: true, lnkexpensetemplatescheduleId });
    void this.#change(request, 'Schedule Removed');
  }

  protected create({ lnkexpensetemplatescheduleId }: ScheduledExpense): void {
    // While the list is on its way, the period on the screen is not the one that would be made.
    if (this.scheduled.loading()) return;
    const request = this.#service.createExpenseFromScheduledTemplate(lnkexpensetemplatescheduleId);
    void this.#change(request.pipe(tap((reply) => this.expenseCreated.emit(reply))), 'Expense Created');
  }

  protected async preview({ validation }: ScheduledExpense): Promise<void> {
    const isSaved = await this.#dialogs.open(
      import('../form/expense-form-full.component'),
      previewedJournal(validation),
    );
    if (isSaved) this.expenseCreated.emit(undefined);
  }

  #refresh(): void {
    if (Object.values(this.recordsIds()).some(Boolean)) this.scheduled.load(this.recordsIds());
  }

  async #change(request: Observable<unknown>, notice: string): Promise<boolean> {
    if (this.#isSending) return false;
    this.#isSending = true;
    const isDone = await this.#actions.send(request, notice);
    this.#isSending = false;
    this.#refresh();
    return isDone;
  }
}
