/*
 * Holds the fields and cross-field checks that the requests for rate templates, timelines and unit
 * rates share. The fields check each value by itself. The check functions then compare values that
 * depend on one another and refuse with a 400 error, so callers run them once the fields are read.
 * checkSubType also returns the value to store.
 */
import { feeRateType } from '../../../src/app/rates/rate.model.ts';
import { round } from '../../../src/app/shared/money/money.model.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { priceTypes, rateTypeName, rateTypes, subRateTypes } from '../core/rate-types.service.ts';
import { ownSchedules } from '../invoices/schedules/schedules.service.ts';
import { itemTemplates, ownItemTemplates } from '../invoices/setup/setup.service.ts';
import type { StoredRate } from '../rates/rates.service.ts';

/**
 * Bounds a price in both directions, unless a caller passes another `least`, as the unit rates do
 * with 0.
 */
const mostMoney = 999_999_999;

/** The price of a rate. On a timeline, it may be negative, as a discount. */
export const priceField = (least = -mostMoney) =>
  field
    .number(least, mostMoney)
    .map((price) => round(price))
    .titled('Price');

export const companyField = field.idOf(ownCompanies).optional().titled('Company');

export const timeFrame = { startdate: field.day().titled('Start date'), enddate: field.day().titled('End date') };

/** The fields that rates and rate templates share. */
export const presetFields = {
  ratetypeId: field.choice(rateTypes, 'ratetypeId', 'ratetypename').titled('Rate Type'),
  ratesubtypeId: field.choice(subRateTypes, 'ratesubtypeId', 'ratesubtypename').optional().titled('Sub Rate Type'),
  pricetypeId: field.choice(priceTypes, 'pricetypeId', 'pricetypename').titled('Price Type'),
  description: field.text(1000).optional().titled('Description'),
  invoiceItemTemplateId: field.idOf(ownItemTemplates).optional().titled('Invoice Item Template'),
  invoiceItemScheduleId: field.idOf(ownSchedules).optional().titled('Invoice Item Schedule'),
  optional: field.flag(),
  isExpense: field.flag(),
};

/**
 * Callers must spread the result after the sent fields. Then a sub type that was sent with another
 * type than a fee is replaced by null.
 */
export function checkSubType({ ratetypeId, ratesubtypeId }: Pick<StoredRate, 'ratetypeId' | 'ratesubtypeId'>) {
  if (ratetypeId !== feeRateType) return { ratesubtypeId: null };
  if (!ratesubtypeId) throw new Refusal(400, '"Sub Rate Type" is missing');
  return { ratesubtypeId };
}

type Billing = Pick<StoredRate, 'ratetypeId' | 'invoiceItemTemplateId' | 'invoiceItemScheduleId'>;

/**
 * Checks the template and schedule of a rate. Unchanged values are accepted, so that an old error doesn't prevent saving other
 * rates.
 */
export function checkBilling(store: Store, rate: Billing, before?: Billing): void {
  const names = ['ratetypeId', 'invoiceItemTemplateId', 'invoiceItemScheduleId'] as const;
  // A missing value and null count as equal. Without `before`, as for a new rate, the checks below
  // run in any case.
  if (before && names.every((name) => (rate[name] ?? null) === (before[name] ?? null))) return;
  const template = itemTemplates(store).get(rate.invoiceItemTemplateId ?? 0);
  // The reverse is accepted: a template without a schedule.
  if (!template && rate.invoiceItemScheduleId)
    throw new Refusal(400, 'Choose the invoice item template that the schedule charges');
  if (template && template.priceratetypeId !== rate.ratetypeId)
    throw new Refusal(
      400,
      `The template "${template.invoiceitemtemplatename}" doesn't take its price from the ${rateTypeName(rate.ratetypeId)} rate. Choose another one.`,
    );
}

export function checkTimeFrame({ startdate, enddate }: Pick<StoredRate, 'startdate' | 'enddate'>): void {
  // Equal dates pass, so a rate may last a single day.
  if (enddate < startdate) throw new Refusal(400, 'The end date is before the start date');
}
