/** A contact as an entry of the list that all contact pickers share. */
export interface ContactOption {
  guestmasterId: number;
  /** The name. If the contact has an e-mail address, " - " and further details follow. */
  guestName: string;
  email?: string | null;
  MobilePhone?: string | null;
  /** The names of the contact's types in one text. */
  typeList?: string | null;
  /** The ids of the contact's types, comma-separated. */
  contactTypes?: string | null;
  companyId?: number | null;
  companyName?: string | null;
}

/**
 * The separator between the name and the details: a dash with spaces around it, or directly before an e-mail address or a phone
 * number. The hyphen in a name like "Anne-Marie" doesn't count.
 */
const details = / - |-(?=\S+@|[+(]?\d)/;

/** The contact's name without the e-mail address and other details. */
export const contactName = ({ guestName, email }: ContactOption): string =>
  email ? guestName.split(details, 1)[0]! : guestName;

/** Whether the contact has this type. A contact without any type has the type 0. */
export const hasContactType = ({ contactTypes }: ContactOption, type: number): boolean =>
  (contactTypes || '0').split(',').some((id) => Number(id) === Number(type));
