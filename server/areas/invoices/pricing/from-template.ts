import { PayeeType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { earliest, latest, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateNear, ratesForStay } from '../../rates/stay-rates.service.ts';
import {
  anyStays,
  contactOf,
  linkableContacts,
  linkableStays,
  type Contact,
  type Stay,
} from '../../records/records.service.ts';
import { ownItemTemplates, type StoredTemplate } from '../setup/setup.service.ts';
import { priceOfTemplate } from '../setup/template-price.service.ts';

export const templateRequest = {
  template: field.record(ownItemTemplates).sentAs('invoiceitemtemplateId'),
  stay: field.record(linkableStays).optional().sentAs('customerguestinstanceId'),
  assigned: field.record(anyStays).optional().sentAs('assignedguestinstanceId'),
  contact: field.record(linkableContacts).optional().sentAs('guestmasterId'),
  financialPayeeId: field.idOf(linkableContacts).optional(),
};

/** The value of a label on the stay, or else on the contact. */
export const labelOn = (
  tagId: number | null | undefined,
  ...records: (Stay | Contact | null | undefined)[]
): LabelValue | undefined => records.flatMap((record) => record?.labels ?? []).find((value) => value.tagId === tagId);

/** The stay's rates from which a template takes its price. Undefined if the template has another source. */
export function pricingRates(
  store: Store,
  template: StoredTemplate,
  stay: Stay | null,
  assignedId?: number | null,
): StoredRate[] | undefined {
  if (template.priceFrom !== 'rate') return undefined;
  const found = stay ? ratesForStay(store, stay, template.priceratetypeId ?? 0, assignedId) : [];
  if (found.length) return found;
  throw new Refusal(
    400,
    `This record has no ${rateTypeName(template.priceratetypeId)} rate. Add it under "Set Financials".`,
  );
}

/** The first day of a new charge: today, or the arrival if that is still to come. */
export function firstDay({ store, sent, customer }: Call<typeof templateRequest>): string {
  // The dates come from the stay that uses the service, whoever pays.
  const guest = sent.assigned ?? sent.stay;
  return latest(todayOf(store, customer.id), guest?.arrival ?? '');
}

/** The rate for the first day of a new charge. For a past stay, the rate of its last day. */
export function presentRate(call: Call<typeof templateRequest>): StoredRate | undefined {
  const { template, stay, assigned } = call.sent;
  const found = pricingRates(call.store, template, stay ?? assigned, assigned?.id);
  return found && rateNear(found, earliest(firstDay(call), (assigned ?? stay)!.departure));
}

/** Creates an item from a template, without storing it. The caller sets the dates. */
export function itemFromTemplate(call: Call<typeof templateRequest>, rate = presentRate(call)): Partial<InvoiceItem> {
  const { store, sent } = call;
  const { template } = sent;
  const stay = sent.stay ?? sent.assigned;
  const person = sent.contact ?? (stay && contactOf(store, stay));
  const valueOf = (tagId: number | null | undefined) => labelOn(tagId, stay, person);
  const payees: Record<number, number | null | undefined> = {
    [PayeeType.record]: person?.id,
    [PayeeType.label]: valueOf(template.payeelabelId)?.valuecontact,
    [PayeeType.fixed]: template.fixedpayeeId,
    [PayeeType.financial]: sent.financialPayeeId,
  };
  const payeeId = payees[template.payeetypeId];
  return {
    invoiceitemtemplateId: template.id,
    invoiceitemname: template.invoiceitemname,
    comment: template.comment ?? null,
    ratetypeId: template.ratetypeId,
    financiallist: template.financiallist ?? [],
    ...priceOfTemplate(store, template, valueOf, rate),
    taxable: Boolean(template.taxable || valueOf(template.taxablelabelId)?.valuebool),
    taxratetypeIds: template.taxratetypeIds ?? [],
    ...(payeeId && { payeeId }),
  };
}
