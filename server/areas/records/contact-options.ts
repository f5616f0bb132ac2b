/*
 * Turns a customer's stored contacts into picker entries, with type and company ids resolved to
 * names, sorted by the text shown.
 */
import type { ContactOption } from '../../../src/app/records/contact-field/contact-option.model.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { contactTypes } from './lists.ts';
import { contacts } from './records.service.ts';

/** The customer's contacts by name, as contact pickers offer them. */
export function contactOptions(store: Store, customerId: number): ContactOption[] {
  return contacts(store)
    .by('customerId', customerId)
    .map((contact) => {
      // Trimmed so that an empty first or last name leaves no space at the edge.
      const name = `${contact.firstName} ${contact.lastName}`.trim();
      const { id, email, MobilePhone, companyId } = contact;
      // The types are sent twice, as ids and as names. The company name is null without a company,
      // but undefined if the company isn't found.
      return {
        guestmasterId: id,
        guestName: email ? `${name} - ${email}` : name,
        email,
        MobilePhone,
        contactTypes: contact.contactTypes.join(','),
        typeList: contactTypes
          .filter(({ contacttypeId }) => contact.contactTypes.includes(contacttypeId))
          .map(({ contacttypename }) => contacttypename)
          .join(', '),
        companyId,
        companyName: companyId === null ? null : companies(store).get(companyId)?.companyname,
      };
    })
    .sort((one, other) => one.guestName.localeCompare(other.guestName));
}
