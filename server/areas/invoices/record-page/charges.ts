/*
 * Answers the requests for charges on the page of a stay or contact: listing, adding, changing and
 * deleting them, and proposing taxes, templates and payees. The field definitions check and
 * convert what was sent before a handler runs. Changes to existing items run inside
 * correctCharges, which gets the items and the actual change as a callback. New items are saved
 * directly, with extra steps before and after if they come from a schedule. Adding and updating
 * share one way to save, which also sends warnings.
 */
import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft } from '../../../platform/store.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { anyStays, linkableStays } from '../../records/records.service.ts';
import { chargeFilter, listItems } from '../bills/item-list.ts';
import { sentItem } from '../bills/replies.ts';
import { correctCharges } from '../changed-stays/after-correction.ts';
import { closeSettled, questionsOn } from '../changed-stays/charge-updates.service.ts';
import { deleteItem, saveItem } from '../charges/save-item.ts';
import { itemOf, itemsOn, ownItems, ownShares, servedStay, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { firstDay, itemFromTemplate, templateRequest } from '../pricing/from-template.ts';
import { assignedOn, financialPayees, isPaidByOwn } from '../pricing/payees.ts';
import { ratesOfStay } from '../pricing/tax-rates.ts';
import { ownLinks, ownSchedules } from '../schedules/schedules.service.ts';
import { idsOf, ofRecord } from '../setup/billed-record.ts';
import { dayField, itemForm, itemRecord, priceTypeField, sentShares } from '../setup/item-form.ts';
import { ownItemTemplates } from '../setup/setup.service.ts';
import { notesOnCharge } from '../stay-schedules/beside-schedules.ts';
import { checkNotMade, noteCorrection } from '../stay-schedules/charged-days.ts';

const item = field.record(ownItems).sentAs('invoiceitemId');
const stay = field.record(linkableStays).optional().sentAs('customerguestinstanceId');
const form = { ...itemForm, shares: sentShares };
/**
 * Adds to the form what only a new item may set: its record, template and schedule. An update
 * accepts just the form fields, so it can't move an item to another stay.
 */
const newItem = {
  ...form,
  ...itemRecord,
  invoiceitemtemplateId: field.idOf(ownItemTemplates).optional(),
  invoiceitemscheduleId: field.idOf(ownSchedules).optional(),
  /**
   * Set if the item comes from a schedule's preview: the link, and the period of the schedule, even if the user has changed the
   * dates.
   */
  link: field.record(ownLinks).optional().sentAs('linkId'),
  period: field.group({ startdate: dayField(), enddate: dayField() }).optional(),
  /** The last day of the preview. */
  proposedEnd: dayField().optional().sentAs('nextinvoiceenddate'),
};

/** The period for which taxes are requested. Price type and `invoiceenddate` decide whether the last day is billed. */
const taxedPeriod = {
  // The stay that uses the service, even if another one pays.
  stay: field.record(anyStays).optional().sentAs('customerguestinstanceId'),
  startdate: dayField().sentAs('startDate'),
  enddate: dayField().sentAs('endDate'),
  pricetypeId: priceTypeField.or(PriceType.nightly),
  invoiceenddate: dayField().optional(),
};

export function addItems(server: Server): void {
  const { store } = server;
  server.post('/invoices/getCustomerInvoiceItems', 'invoices', chargeFilter, listItems);

  server.post('/invoices/getGuestInvoiceItems', 'invoices', ofRecord, (call) => {
    // A record can have items that this user may not reach, so they are filtered out before
    // questions are looked up.
    const found = itemsOn(store, idsOf(call.sent)).filter(ownItems.reachedBy(call));
    const questions = questionsOn(call, found);
    return found.map((item) => ({ ...sentItem(store, item), ...questions.get(item.id) }));
  });

  server.post('/invoices/addInvoiceItem', 'invoices', newItem, (call) => {
    const { shares, period, link, proposedEnd, ...fields } = call.sent;
    const made = { ...fields, customerId: call.customer.id, createdDate: new Date().toISOString() };
    // Set only if both link and period were sent. Without them the item counts as entered by hand
    // and skips the schedule steps.
    const madeFor = link && period && { linkId: link.id, period };
    // An item belongs to a stay or to a contact, never to both, and the stay wins if both are
    // sent.
    const item = { ...made, ...madeFor, contactId: fields.stayId ? null : fields.contactId };
    // Must run before saving, so that a period that was charged already is refused instead of
    // billed twice.
    if (madeFor) checkNotMade(store, link, item);
    const saved = saveByHand(server, call, item, shares);
    closeSettled(server, [servedStay(item)]);
    // There is no invoiceitemId if the item wasn't saved, for example for want of a payee. Its
    // days must then stay open for the schedule.
    if (madeFor && saved.invoiceitemId) {
      // If the user has shortened the charge, the schedule doesn't charge the rest of the preview.
      const { startdate } = madeFor.period;
      // For a preview from the 10th to the 20th that the user ends on the 15th, the 10th to the
      // 20th is noted. Without a sent preview end, the item's own last day counts.
      noteCorrection(store, { ...item, startdate, enddate: proposedEnd ?? item.enddate });
    }
    return saved;
  });

  server.post('/invoices/updateInvoiceItem', 'invoices', { item, ...form }, (call) => {
    const { item, shares, ...fields } = call.sent;
    // The sent fields overwrite the stored ones, and whatever the form doesn't contain, such as
    // the stay, is kept.
    return correctCharges(server, call, [item], () => saveByHand(server, call, { ...item, ...fields }, shares));
  });

  // Saves all shares of an item without the item itself.
  server.post('/invoices/saveCharges/', 'invoices', sentShares, (call) => {
    // New shares have no id, so at least one existing share is needed to find the item. All sent
    // shares are saved to the item of the first one with an id.
    const known = call.sent.find(({ chargeId }) => chargeId);
    if (!known) throw new Refusal(400, 'Choose the invoice item of these charges');
    const item = itemOf(store, ownShares.get(call, known.chargeId!));
    const saved = correctCharges(server, call, [item], () => saveItem(server, call, item, call.sent));
    // Here a missing payee becomes an error, unlike in the requests above, which pass payeeCheck
    // on in their reply.
    if (saved.payeeCheck) throw new Refusal(400, String(saved.payeeCheck));
    return saved;
  });

  server.post('/invoices/deleteInvoiceItem', 'invoices', { item }, (call) => {
    const { item } = call.sent;
    correctCharges(server, call, [item], () => deleteItem(server, call, item));
    return { invoiceitemId: item.id };
  });

  server.post('/invoices/getTaxratesForGuest', 'invoices', taxedPeriod, (call) => {
    const { stay, ...period } = call.sent;
    // Without a stay there is no arrival, room or address to choose tax rates by.
    if (!stay) return [];
    // A stay that passes isPaidByOwn counts as already chosen. Any other must be one that the user
    // may link to.
    linkableStays.checkChoice(call, stay.id, isPaidByOwn(call, stay) ? stay.id : null);
    // The request contains no price, so 0 fills the required field.
    return ratesOfStay(store, stay, { ...period, price: 0 });
  });

  server.post('/invoices/invoiceItemFromTemplate', 'invoices', templateRequest, (call) => {
    const { stay, assigned } = call.sent;
    linkableStays.checkChoice(call, assigned?.id, ...assignedOn(store, stay?.id));
    // The start date is set last and replaces one from the template.
    return { ...itemFromTemplate(call), startdate: firstDay(call) };
  });

  server.post('/invoices/updateFinancialPayees', 'invoices', { stay, ratetypeId: field.id() }, (call) =>
    call.sent.stay ? financialPayees(call, call.sent.stay, call.sent.ratetypeId) : [],
  );
}

/** Saves a charge that was entered by hand. */
function saveByHand(server: Server, call: Call, item: Draft<StoredItem>, shares: Parameters<typeof saveItem>[3]) {
  // Collected before the item is stored, but sent only once it has been saved. Items from a
  // schedule's link get no such notes.
  const texts = item.linkId ? [] : notesOnCharge(server.store, item);
  const saved = saveItem(server, call, item, shares);
  if (saved.invoiceitemId) tellWarnings(server, call, 'invoices', stayIdOf(item), 'warning', texts);
  return saved;
}
