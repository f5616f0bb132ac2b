import { ChangeDetectionStrategy, Component, effect, inject, input, output, signal, untracked } from '@angular/core';
import { FormGroup, type FormGroupDirective } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatExpansionModule } from '@angular/material/expansion';
import { firstValueFrom, map, type Observable } from 'rxjs';

import { LoadedList } from '../../../core/loaded-list';
import { NoticeService } from '../../../core/notices/notice.service';
import { InvoiceItemAssigneeComponent } from '../../../invoice-item-form/invoice-item-assignee.component';
import { InvoicesService } from '../../../invoices/invoices.service';
import type { BilledRecord, ScheduledTemplate, ScheduledTemplateCheck } from '../../../invoices/schedule.model';
import { ScheduledTemplateComponent } from '../../../invoices/scheduled-template.component';
import { ShownDatePipe } from '../../../shared/dates/shown-date.pipe';
import { injectDialogs } from '../../../shared/dialogs/dialogs';
import { optional, required } from '../../../shared/forms/controls';
import { formParts } from '../../../shared/forms/form-parts';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';
import { MoneyPipe } from '../../../shared/money/money.pipe';

const processScheduledTemplates = (links: ScheduledTemplate[]) =>
  links.map((link) => {
    const validationArray = Object.values(link.validation ?? {});
    const valid = validationArray.every((check) => check.valid);
    return { ...link, validationArray, valid, finished: validationArray.every((check) => check.finished) };
  });

/** The templates by which a record is billed on a schedule, each with its next charge as the server sees it. */
@Component({
  selector: 'app-invoice-item-schedule-link',
  imports: [
    formParts,
    InvoiceItemAssigneeComponent,
    LoadFailureComponent,
    MatButton,
    MatExpansionModule,
    MoneyPipe,
    ScheduledTemplateComponent,
    ShownDatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'panels' },
  templateUrl: './invoice-item-schedule-link.component.html',
  styleUrl: '../../../invoices/schedule-panel.scss',
})
export class InvoiceItemScheduleLinkComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  protected readonly service = inject(InvoicesService);

  readonly data = input.required<BilledRecord>();
  readonly itemsChanged = output();

  protected readonly isOpen = signal(false);
  #isSending = false;
  readonly scheduledTemplates = new LoadedList((record: BilledRecord) =>
    this.service.getScheduledTemplates(record).pipe(map(processScheduledTemplates)),
  );
  readonly scheduledTemplateObj = new FormGroup({
    invoiceitemtemplateId: required<number>(),
    invoiceitemscheduleId: required<number>(),
    assignedguestinstanceId: optional<number>(),
  });

  constructor() {
    // The next charge follows from the record's items, whoever changes them.
    effect(() => {
      this.service.guestItemList.rows();
      if (this.isOpen()) untracked(() => this.refreshScheduledTemplates());
    });
  }

  protected opened(): void {
    this.service.getInvoiceItemTemplates();
    this.service.getInvoiceItemSchedules();
    this.isOpen.set(true);
  }

  refreshScheduledTemplates(): void {
    const record = this.data();
    if (record.guestmasterId || record.customerguestinstanceId) this.scheduledTemplates.load(record);
  }

  async saveScheduledTemplate(shown: FormGroupDirective): Promise<void> {
    const form = this.scheduledTemplateObj;
    form.markAllAsTouched();
    if (form.invalid) return;
    const link = { ...form.getRawValue(), ...this.data() };
    if (await this.#change(() => this.service.linkTemplateSchedule(link), 'Template Scheduled'))
      shown.resetForm({ assignedguestinstanceId: link.assignedguestinstanceId });
  }

  removeScheduledTemplate({ lnkinvoiceiteminvoiceitemscheduleId }: ScheduledTemplate): void {
    const request = { unlink: true, lnkinvoiceiteminvoiceitemscheduleId };
    void this.#change(() => this.service.linkTemplateSchedule(request), 'Schedule Removed');
  }

  async invoiceItemFromScheduledTemplate({ lnkinvoiceiteminvoiceitemscheduleId: id, validation }: ScheduledTemplate) {
    // While the list is on its way, the period on the screen is not the one that would be billed.
    if (this.scheduledTemplates.loading()) return;
    const start = Object.values(validation ?? {})[0]?.nextinvoicedate;
    await this.#change(() => this.service.invoiceItemFromScheduledTemplate(id, start), 'Charge Created');
    // After a failure too: a colleague may have made the charge, or only the reply was lost.
    this.itemsChanged.emit();
  }

  async previewCharge(check: ScheduledTemplateCheck): Promise<void> {
    const { customerguestinstanceId, guestmasterId: guestMasterId } = this.data();
    const period = { startdate: check.nextinvoicedate, enddate: check.nextinvoiceenddate };
    const item = { ...check, ...period, customerguestinstanceId, guestMasterId, autoTemplate: true, charges: [] };
    if (await this.#dialogs.open(import('../../../invoice-item-form/invoice-item-form.dialog'), item))
      this.itemsChanged.emit();
  }

  async #change(request: () => Observable<unknown>, notice: string): Promise<boolean> {
    if (this.#isSending) return false;
    this.#isSending = true;
    try {
      await firstValueFrom(request());
      void this.#notices.show(notice);
      return true;
    } catch (failure) {
      this.#notices.failed(failure);
      return false;
    } finally {
      this.#isSending = false;
      this.refreshScheduledTemplates();
    }
  }
}
