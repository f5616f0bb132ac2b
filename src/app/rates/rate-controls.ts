import { inject } from '@angular/core';
import { type ValidatorFn, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import { InvoicesService } from '../invoices/invoices.service';
import { optional, required } from '../shared/forms/controls';
import { feeRateType } from './rate.model';

/** The lists that rate forms choose from. */
export function injectRateChoices() {
  const invoices = inject(InvoicesService);
  invoices.metadata.loadOnce();
  const rateTypes = invoices.choices('rateTypes');
  const priceTypes = invoices.choices('priceTypes');
  return {
    rateTypes,
    priceTypes,
    rateTypeName: (id: number | null | undefined) =>
      rateTypes.rows().find(({ ratetypeId }) => ratetypeId === id)?.ratetypename,
    priceTypeName: (id: number | null | undefined) =>
      priceTypes.rows().find(({ pricetypeId }) => pricetypeId === id)?.pricetypename,
    subRateTypes: invoices.choices('subRateTypes'),
    templates: invoices.invoiceItemTemplates,
    schedules: invoices.invoiceItemSchedules,
    /** Loads the templates and schedules. Call it only if the form offers them. */
    loadBilling() {
      invoices.getInvoiceItemTemplates();
      invoices.getInvoiceItemSchedules();
    },
  };
}

/** Controls for rate type, price type and sub type. The sub type is required only if the rate type has sub types. */
export function typeControls(ratesubtypeId = required<number>()) {
  const ratetypeId = required<number>();
  ratesubtypeId.disable();
  ratetypeId.valueChanges.subscribe((type) =>
    type === feeRateType ? ratesubtypeId.enable() : ratesubtypeId.reset({ value: null, disabled: true }),
  );
  return { ratetypeId, ratesubtypeId, pricetypeId: required<number>() };
}

export const timeFrameControls = () => ({ startdate: required<DateTime>(), enddate: required<DateTime>() });

export const wholeDays: ValidatorFn = ({ value }) =>
  value === null || (Number.isInteger(value) && value >= 0) ? null : { days: 'Whole days' };

export const unitPrice = () => required<number>(Validators.min(0));

export const limitControls = () => ({
  minBookingWindow: optional<number>(wholeDays),
  maxBookingWindow: optional<number>(wholeDays),
  minStayLength: optional<number>(wholeDays),
  maxDownDays: optional<number>(wholeDays),
});
