import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { filledFor } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, earliest, shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Draft } from '../../../platform/store.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateNear, rateOn } from '../../rates/stay-rates.service.ts';
import type { StoredItem } from '../invoices.service.ts';
import { itemFromTemplate, pricingRates } from '../pricing/from-template.ts';
import { termsOf } from '../pricing/terms.service.ts';
import { makingTime } from '../schedules/billed-days.service.ts';
import { makingDay, nextPeriod, type Period, unchargedPast } from '../schedules/periods.service.ts';
import { payerOf, type ScheduleLink, templateOf } from '../schedules/schedules.service.ts';
import { chargeBooks, runOfLink } from './charged-days.ts';

interface Next {
  item: Draft<StoredItem>;
  /** The day on which it is due to be made. */
  createOn: string;
  /** An older schedule for the same thing that still runs. */
  older?: ScheduleLink | undefined;
  /** True if the new schedule waits until the next day, because staff may be about to remove the older one. */
  isWaiting: boolean;
  /** True if no item is left to bill. `item` then covers the whole time of the link. */
  finished: boolean;
  /** The first days that aren't charged, because "Create In Past" is off. */
  unchargedPast: Period | undefined;
}

/**
 * What a link bills next. Refuses if the record lacks something. `run` and `payer` can be other versions than the present ones, to find
 * out what would be billed then.
 */
export function nextItem(
  call: Call,
  link: ScheduleLink,
  run = runOfLink(call.store, link),
  { stay, person } = payerOf(call.store, link),
): Next {
  const { store } = call;
  const { customerId, stayId, contactId, assignedguestinstanceId, invoiceitemtemplateId, invoiceitemscheduleId } = link;
  const template = templateOf(store, link);
  const rates = pricingRates(store, template, stay, assignedguestinstanceId);
  const madeOn = (day: string) => {
    const rate = rates && rateNear(rates, day);
    const financialPayeeId = rate?.payorId ?? (stayId ? stay : termsOf(store, link))?.payeeId ?? person.id;
    return itemFromTemplate(
      { ...call, sent: { template, stay, assigned: null, contact: person, financialPayeeId } },
      rate,
    );
  };

  const { whole, nightsUntil } = run;
  const priceTypeOn = (day: string) => madeOn(day).pricetypeId;
  const next = nextPeriod(run, priceTypeOn);
  const period = next && rates ? { ...next, ...atOneRate(next, rates, nightsUntil) } : (next ?? whole);
  const made = madeOn(period.startdate);
  if (!made.payeeId) throw new Refusal(400, 'The template finds no payee for this record');

  const pricetypeId = made.pricetypeId!;
  const invoiceenddate = pricetypeId === PriceType.nightly ? nightsUntil : whole.enddate;
  const dates = { ...period, pricetypeId, invoiceenddate };
  const item = calculateInvoiceItem({
    customerId,
    stayId,
    contactId,
    assignedguestinstanceId,
    invoiceitemtemplateId,
    invoiceitemscheduleId,
    linkId: link.id,
    ...dates,
    invoicestartdate: whole.startdate,
    ratetypeId: template.ratetypeId,
    baseprice: made.baseprice!,
    taxable: made.taxable!,
    taxratetypeIds: [...made.taxratetypeIds!],
    taxableThreshold: null,
    payeeId: made.payeeId,
    financiallist: made.financiallist!,
    quantity: 1,
    price: 0,
    invoiceitemname: filledFor(template.invoiceitemname, dates),
    comment: template.comment ? filledFor(template.comment, dates) : null,
    createdDate: new Date().toISOString(),
  });
  const time = makingTime(chargeBooks(store, link), link, makingDay(run.schedule, item));
  return { item, ...time, finished: !next, unchargedPast: unchargedPast(run, priceTypeOn) };
}

/** An item has one price: it ends where another rate takes over, and the next item goes on from there. */
function atOneRate({ startdate, enddate }: Period, rates: StoredRate[], nightsUntil: string): Period {
  const rate = rateOn(rates, startdate);
  if (!rate)
    throw new Refusal(400, `This record has no ${rateTypeName(rates[0]!.ratetypeId)} rate for ${shownDay(startdate)}`);
  if (!isByTime(rate)) return { startdate, enddate };
  const takeovers = rates
    .slice(0, rates.indexOf(rate))
    .filter((other) => other.startdate > startdate)
    .map((other) => dayPlus(other.startdate, { days: -1 }));
  const last = earliest(enddate, rate.enddate, ...takeovers);
  const hasAllNights = rate.pricetypeId === PriceType.nightly && dayPlus(last, { days: 1 }) === nightsUntil;
  return { startdate, enddate: hasAllNights ? enddate : last };
}
