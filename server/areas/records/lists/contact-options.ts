/*
 * Turns a customer's contacts into the options of a contact picker, with the email address as part
 * of the label and the company's name looked up.
 */
import type { ContactOption } from '../../../../src/app/records/contact-field/contact-option.model.ts';
import type { Store } from '../../../platform/store.ts';
import { companies } from '../../companies/companies.service.ts';
import { contactTypeNames } from './listed.ts';
import { contacts, personName } from '../records.service.ts';

/** The customer's contacts by name, as contact pickers offer them. */
export function contactOptions(store: Store, customerId: number): ContactOption[] {
  // Sorting comes last because it compares the finished labels: two contacts of the same name are
  // ordered by their email addresses.
  return contacts(store)
    .by('customerId', customerId)
    .map((contact) => {
      const name = personName(contact);
      const { id, email, MobilePhone, companyId } = contact;
      return {
        guestmasterId: id,
        guestName: email ? `${name} - ${email}` : name,
        email,
        MobilePhone,
        contactTypes: contact.contactTypes.join(','),
        typeList: contactTypeNames(contact),
        companyId,
        companyName: companyId === null ? null : companies(store).get(companyId)?.companyname,
      };
    })
    .sort((one, other) => one.guestName.localeCompare(other.guestName));
}
