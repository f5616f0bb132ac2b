/** One contact of the list that all contact pickers share. */
export interface ContactOption {
  guestmasterId: number;
  /** The name; with an e-mail address, " - " and further details follow it. */
  guestName: string;
  email?: string | null;
  MobilePhone?: string | null;
  /** The names of its types as one text. */
  typeList?: string | null;
  /** The ids of its types, comma-separated. */
  contactTypes?: string | null;
  companyId?: number | null;
  companyName?: string | null;
}

/** A dash between blanks, or right before an e-mail address or number; never the hyphen of a name. */
const details = / - |-(?=\S+@|[+(]?\d)/;

/** The contact's name without the details behind it. */
export const contactName = ({ guestName, email }: ContactOption): string =>
  email ? guestName.split(details, 1)[0]! : guestName;

/** Contacts without a type count as type "0". */
export const hasContactType = ({ contactTypes }: ContactOption, type: number): boolean =>
  (contactTypes || '0').split(',').some((id) => Number(id) === Number(type));
