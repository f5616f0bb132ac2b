/*
 * Manages the links between a billed record and its templates and schedules: it lists, adds and
 * removes them, and creates or previews the next charge. Loaded links are first given a summary of
 * their checks, then `links` turns them into display data with a callback for each action that is
 * possible. Adding, removing and creating go through `change`, which reloads the links and emits
 * `itemsChanged`. When the service's list of items changes, the links are renewed as well.
 */
import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { map } from 'rxjs';

import { LoadedList } from '../../../core/requests/loaded-list';
import { InvoiceItemAssigneeComponent } from '../../../invoice-item-form/invoice-item-assignee.component';
import { InvoicesService } from '../../../invoices/invoices.service';
import { shownEnd } from '../../../invoices/pricing/naming.model';
import type { BilledRecord, ScheduledTemplate, ScheduledTemplateCheck } from '../../../invoices/schedule.model';
import {
  injectScheduleChange,
  SchedulePanelComponent,
  type ShownLink,
  shownSpan,
} from '../../../invoices/schedules/schedule-panel.component';
import { shownDate } from '../../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { optional, required } from '../../../shared/forms/controls';
import { formParts } from '../../../shared/forms/form-parts';
import { emptyAllOnceAdded } from '../../../shared/forms/next-entry';
import { shownMoney } from '../../../shared/money/money.model';
import { ChargesAtOnceComponent } from './charges-at-once.component';

/**
 * Loaded on demand, since the form is needed just for previews.
 */
const invoiceItemFormDialog = lazyDialog(() => import('../../../invoice-item-form/invoice-item-form.dialog'));

/**
 * Adds the checks as an array and two summaries, which are true if they hold for every check. One
 * finished and one unfinished check give `finished: false`. `every` is true for an empty array, so
 * a link without checks counts as valid and finished, and `links` then offers no "create" action
 * for it.
 */
const processScheduledTemplates = (links: ScheduledTemplate[]) =>
  links.map((link) => {
    const validationArray = Object.values(link.validation ?? {});
    const valid = validationArray.every((check) => check.valid);
    return { ...link, validationArray, valid, finished: validationArray.every((check) => check.finished) };
  });

/**
 * The keys are the captions shown to the user. A finished check has no next charge, so the four
 * entries about it are left out. `shownEnd` is given the end of the next charge as `enddate`, in
 * place of the check's own.
 */
const factsOf = (check: ScheduledTemplateCheck) => ({
  Assigned: check.assignedRecord,
  'Charge Type': check.ratetypename,
  'Base Price': shownMoney(check.baseprice),
  'Invoicing start/End date': shownSpan(check.invoicestartdate, check.invoiceenddate),
  Payee: check.payee,
  ...(!check.finished && {
    'Next charge create date': shownDate(check.nextinvoiceitemcreatedate),
    'Start/End Date': shownSpan(check.nextinvoicedate, shownEnd({ ...check, enddate: check.nextinvoiceenddate })),
    Quantity: check.quantity,
    'Estimated Price': shownMoney(check.estimatedPrice),
  }),
});

/** The billing schedules of a record, each with its template and the next charge. */
@Component({
  selector: 'app-invoice-item-schedule-link',
  imports: [ChargesAtOnceComponent, formParts, InvoiceItemAssigneeComponent, SchedulePanelComponent],
  templateUrl: './invoice-item-schedule-link.component.html',
})
export class InvoiceItemScheduleLinkComponent {
  readonly #dialogs = injectDialogs();
  // The items are reloaded after an error too, because a colleague may have created the charge, or only the reply was lost.
  protected readonly change = injectScheduleChange(() => {
    this.refreshScheduledTemplates();
    this.itemsChanged.emit();
  });
  protected readonly service = inject(InvoicesService);

  readonly data = input.required<BilledRecord>();
  readonly itemsChanged = output();

  readonly scheduledTemplates = new LoadedList((record: BilledRecord) =>
    this.service.getScheduledTemplates(record).pipe(map(processScheduledTemplates)),
  );
  /**
   * An undefined callback means that the action isn't available. Creating needs every check of the
   * link to be valid and at least one unfinished, while a preview depends on its own check alone.
   * If one check is valid and unfinished and another is invalid, the first can be previewed but
   * the link can't create a charge.
   */
  protected readonly links = computed(() =>
    this.scheduledTemplates.rows().map((link): ShownLink => ({
      id: link.lnkinvoiceiteminvoiceitemscheduleId,
      template: link.invoiceitemtemplatename,
      templateAddress: `/main/invoices/templates/${link.invoiceitemtemplateId}`,
      schedule: link.invoiceitemschedulename,
      scheduleId: link.invoiceitemscheduleId,
      create: link.valid && !link.finished ? () => this.invoiceItemFromScheduledTemplate(link) : undefined,
      remove: () => this.removeScheduledTemplate(link),
      checks: link.validationArray.map((check) => ({
        ...check,
        facts: check.payee ? factsOf(check) : undefined,
        preview: check.valid && !check.finished ? () => this.previewCharge(check) : undefined,
      })),
    })),
  );
  readonly scheduledTemplateObj = new FormGroup({
    invoiceitemtemplateId: required<number>(),
    invoiceitemscheduleId: required<number>(),
    assignedguestinstanceId: optional<number>(),
  });

  /**
   * Undefined until the form changes for the first time, hence the `?? {}` below.
   */
  readonly #entered = toSignal(this.scheduledTemplateObj.valueChanges);
  /**
   * The request for a new link, which `saveScheduledTemplate` sends as it is. With template 4 and
   * no schedule it is undefined; with template 4 and schedule 9 it holds the record's data, both
   * ids and the assigned stay, or null if none is chosen.
   */
  protected readonly newLink = computed(() => {
    const { invoiceitemtemplateId, invoiceitemscheduleId, assignedguestinstanceId = null } = this.#entered() ?? {};
    return invoiceitemtemplateId && invoiceitemscheduleId
      ? { ...this.data(), invoiceitemtemplateId, invoiceitemscheduleId, assignedguestinstanceId }
      : undefined;
  });

  constructor() {
    // The next charge depends on the record's items, so the schedules are reloaded when the items change.
    effect(() => (this.service.guestInvoiceItems.rows(), untracked(() => this.scheduledTemplates.renew())));
  }

  protected opened(): void {
    this.service.getInvoiceItemTemplates();
    this.service.getInvoiceItemSchedules();
    this.refreshScheduledTemplates();
  }

  /**
   * A record needs at least one of the two ids; without them no request is made.
   */
  refreshScheduledTemplates(): void {
    const record = this.data();
    if (record.guestmasterId || record.customerguestinstanceId) this.scheduledTemplates.load(record);
  }

  /**
   * The fields are marked before the validity test, so that errors also appear on fields the user
   * never visited. The link is read before sending, so input made during the wait doesn't alter
   * the request. The form is emptied after success only, which keeps the input for another try.
   */
  async saveScheduledTemplate(): Promise<void> {
    const form = this.scheduledTemplateObj;
    form.markAllAsTouched();
    form.markAllAsDirty();
    if (form.invalid) return;
    const link = this.newLink()!;
    const empty = emptyAllOnceAdded(form);
    if (await this.change.send(() => this.service.linkTemplateSchedule(link), 'Template Scheduled')) empty();
  }

  /**
   * Removing uses the same service method as adding; `unlink` makes the difference. `as const`
   * keeps its type as the literal `true`.
   */
  removeScheduledTemplate({ lnkinvoiceiteminvoiceitemscheduleId }: ScheduledTemplate): void {
    const request = { unlink: true, lnkinvoiceiteminvoiceitemscheduleId } as const;
    void this.change.send(() => this.service.linkTemplateSchedule(request), 'Schedule Removed');
  }

  /**
   * The charge starts on the next invoice date of the link's first check. Without checks, `start`
   * is undefined.
   */
  async invoiceItemFromScheduledTemplate({ lnkinvoiceiteminvoiceitemscheduleId: id, validation }: ScheduledTemplate) {
    const start = Object.values(validation ?? {})[0]?.nextinvoicedate;
    await this.change.send(() => this.service.invoiceItemFromScheduledTemplate(id, start), 'Charge Created');
  }

  /**
   * Opens the charge form with the next charge as a draft. `period` is spread after `check`, so
   * the dates of the next charge replace any start and end date of the check. This path doesn't
   * use `change`, so it emits `itemsChanged` itself, and does so only if the dialog closes with a
   * truthy result.
   */
  async previewCharge(check: ScheduledTemplateCheck): Promise<void> {
    const { customerguestinstanceId, guestmasterId: guestMasterId } = this.data();
    const period = { startdate: check.nextinvoicedate, enddate: check.nextinvoiceenddate };
    const item = { ...check, ...period, customerguestinstanceId, guestMasterId, autoTemplate: true, charges: [] };
    if (await this.#dialogs.open(invoiceItemFormDialog, item)) this.itemsChanged.emit();
  }
}
