/*
 * Turns the contacts that the user may link into picker options, sorted by the text shown.
 */
import type { ContactOption } from '../../../../src/app/records/contact-field/contact-option.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import { companies } from '../../companies/companies.service.ts';
import { linkableContacts, personName } from '../../records/records.service.ts';
import { contactTypeNames } from './listed.ts';

/** The contacts that a user can choose in a contact picker. */
export function contactOptions(asker: Asker): ContactOption[] {
  return linkableContacts
    .list(asker)
    .map((contact) => {
      const name = personName(contact);
      const { id, email, MobilePhone, companyId } = contact;
      // The e-mail address tells namesakes apart, and also takes part in the sorting below.
      // `contactTypes` carries ids such as "1,3", `typeList` the matching names.
      return {
        guestmasterId: id,
        guestName: email ? `${name} - ${email}` : name,
        email,
        MobilePhone,
        contactTypes: contact.contactTypes.join(','),
        typeList: contactTypeNames(contact),
        companyId,
        companyName: companyId === null ? null : companies(asker.store).get(companyId)?.companyname,
      };
    })
    .sort((a, b) => a.guestName.localeCompare(b.guestName));
}
