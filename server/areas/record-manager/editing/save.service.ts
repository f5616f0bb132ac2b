import type { RecordUpdateReply } from '../../../../src/app/records/open-record.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { partial, read } from '../../../platform/fields.ts';
import type { Server } from '../../../platform/server.ts';
import { offerChargeUpdates } from '../../invoices/changed-stays/charge-updates.service.ts';
import { openRecord, recordIds } from '../../records/parts.service.ts';
import { stays } from '../../records/records.service.ts';
import { changeContact } from '../change-contact.service.ts';
import { contactFields, stayFields } from '../record-fields.ts';
import { arrivalBeforeLeaving } from './availability.service.ts';
import { changeStay } from './change-stay.service.ts';
import { asLoaded, contactForm, readEdits, stayForm } from './record-forms.ts';
import { labelFields, sentLabels } from './sent-labels.ts';

const details = { ...recordIds, ...partial(contactFields), ...labelFields, asLoaded };

/**
 * Saves the details form of a stay or contact. The form also sends the status and the record type, but these are ignored here:
 * they have their own requests.
 */
export function saveDetails(server: Server, call: Call, sent: Record<string, unknown>): RecordUpdateReply {
  const { customer } = call;
  const form = read(call, details, sent);
  const { stay, contact } = openRecord(call, form);
  const sentForm = { labels: sentLabels(call, form), loaded: form.asLoaded };

  const ofContact = readEdits(call, contactForm, contact, { ...sentForm, values: form });
  const ofStay = stay && readEdits(call, stayForm, stay, { ...sentForm, values: stayValues(call, sent) });
  const contactChange = changeContact(server, call, contact, ofContact.edited);
  // Nobody reads the reply to an automation rule (user id 0).
  const stayChange = stay && changeStay(server, call, stay, ofStay!.edited, { asksAboutCharges: call.user.id > 0 });

  const saved = `${stay ? (customer.words['guestAlt'] ?? 'Guest') : 'Contact'} details saved`;
  const after = stay && stays(call.store).get(stay.id)!;
  const leavesAnew =
    after && (['roomId', 'departure', 'checkouttime'] as const).some((key) => after[key] !== stay[key]);
  const next = leavesAnew && arrivalBeforeLeaving(call, after);
  const replaced = [...ofContact.replaced, ...(ofStay?.replaced ?? [])].join(', ');
  return {
    result: [saved, next, replaced && `A colleague changed this at the same time: ${replaced}`]
      .filter(Boolean)
      .join('. '),
    transactionId: (stayChange ?? contactChange)?.id,
    ...(stay && offerChargeUpdates(server, call, stay.id, stayChange?.id)),
  };
}

/** The details form sends the edited room and days under new names, together with the old names from the loaded record. */
const stayValues = (call: Call, sent: Record<string, unknown>) =>
  read(call, partial(stayFields), {
    ...sent,
    customerTabletid: sent['customerTabletId'] ?? sent['customerTabletid'],
    SessionStartDate: sent['arrivalDate'] ?? sent['SessionStartDate'],
    SessionEndDate: sent['departureDate'] ?? sent['SessionEndDate'],
  });
