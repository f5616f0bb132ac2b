import { may, type Access } from '../../../src/app/core/session/rights.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import type { GuestInstanceType, PaymentMarks, PersonFields } from '../../../src/app/records/record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../platform/days.ts';
import { foreignKey, inField, type Link } from '../../platform/dependents.ts';
import { type Asker, Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';

/** A person or firm that the customer knows. Requests call its id `guestMasterId`. */
export interface Contact extends Stored, PersonFields, PaymentMarks, Partial<InvoiceSettings> {
  customerId: number;
  companyId: number | null;
  contactTypes: number[];
  /** The contact status, by its `successorId`. */
  statusId: number;
  activeStatus: 0 | 1;
  sendMessages: 0 | 1;
  alert: 0 | 1;
  /** Values of the labels that belong to the person, not to one stay. */
  labels: LabelValue[];
}

/** The settings for automatic invoices of a record. */
type InvoiceSettings = Pick<Stay, 'invoiceMessageId' | 'manualSendOnly' | 'autochargeCC'>;

/** One stay of a contact. Requests call its id `customerGuestInstanceId`. */
export interface Stay extends Stored {
  customerId: number;
  contactId: number;
  /** The master stay of a child stay. */
  masterId: number | null;
  guestinstancetypeId: GuestInstanceType;
  instanceTypeId: number | null;
  statusFlag: number;
  roomId: number | null;
  /** The type of the stay's room, or the requested type while it has no room. */
  roomTypeId: number | null;
  /** "YYYY-MM-DD" */
  arrival: string;
  departure: string;
  /** The day on which staff have booked the stay. Imported stays and leads have none. */
  bookedOn?: string | null;
  /** The day on which the stay was imported. */
  importedOn?: string;
  /** The booked days, if an early check-in or check-out has replaced them. They are needed when that is undone. */
  replacedDays?: { arrival?: string; departure?: string };
  /** The rooms that the guest has left during the stay, in order. `until` is the first night in the next room. */
  formerRooms?: { roomId: number; until: string }[];
  /** The room that the stay had before this one, also if nobody has slept there. */
  cameFromId?: number;
  checkouttime: string | null;
  /** The day on which staff have checked out or cancelled the stay. */
  endedOn?: string | null;
  confirmationNumber: string;
  rateCode: string | null;
  loyaltyStatusId: number | null;
  /** The contact who pays, if it isn't the guest. */
  payeeId: number | null;
  /** The staff user who created it. */
  createdBy: number | null;
  response: number | null;
  responseDescription: string | null;
  unbrandedConcierge: 0 | 1;
  welcomeMessage: 0 | 1;
  readyroomMessage: 0 | 1;
  oversatMessage: 0 | 1;
  thankyouMessage: 0 | 1;
  /**
   * Whether the journey has open entries, and whether the chat has unread messages. Stored here, so that long lists are quick.
   */
  guestAlert: 0 | 1;
  chatAlert: 0 | 1;
  invoiceMessageId: number | null;
  manualSendOnly: 0 | 1;
  autochargeCC: 0 | 1;
  labels: LabelValue[];
}

export const paymentFields = [
  'cctype',
  'ccdigits',
  'ccexp',
  'stripeCustomer',
  'worldNetStoreCardRef',
  'stripeBankAccount',
] as const satisfies (keyof PaymentMarks)[];

export const contacts = (store: Store) => store.collection<Contact>('contacts');
holdsLabelValues(contacts);

export const stays = (store: Store) => store.collection<Stay>('stays');
foreignKey('contact', stays, inField('contactId'), { refuse: 'This contact has stays' });
foreignKey('contact', stays, inField('payeeId'), { refuse: 'This contact pays for stays' });
foreignKey('room', stays, inField('roomId'), { refuse: 'This room has stays' });
const inFormerRooms: Link<Stay> = {
  holders: (collection, id) =>
    collection.filter(({ formerRooms = [] }) => formerRooms.some((room) => room.roomId === id)),
  repoint: ({ formerRooms = [] }, from, to) => ({
    formerRooms: formerRooms.map((room) => (room.roomId === from && to ? { ...room, roomId: to } : room)),
  }),
};
foreignKey('room', stays, inFormerRooms, { refuse: 'This room has stays' });
foreignKey('stay', stays, inField('masterId'), { refuse: 'This stay has sub tenants' });
holdsLabelValues(stays);

/** For each stay that was removed by a merge, its guest and the stay into which it was merged. */
export const mergedStays = (store: Store) =>
  store.collection<Stored & { mergedId: number; contactId: number | null; stayId: number }>('mergedStays');
foreignKey('stay', mergedStays, inField('stayId'), 'remove');
foreignKey('contact', mergedStays, inField('contactId'), 'set null');

/** The rights that allow opening stays and contacts. Any of them is enough. */
export const stayRights = ['recordManager', 'dashboard'] as const;
export const contactRights = [...stayRights, 'contactManager'] as const;
/** The rights that allow linking something to a stay or contact, such as a task or an invoice. */
export const stayLinkRights = [...stayRights, 'taskManager', 'invoices', 'manage', 'admin'] as const;
export const contactLinkRights = [...stayLinkRights, 'contactManager'] as const;

/** The stays and contacts that a user may open and change. Rights and the limit to one's own company are checked. */
export const ownStays = reachedStays(stayRights);
export const ownContacts = reachedContacts(contactRights);

/** The stays and contacts that a user may choose in other forms, which show only name, room and period. */
export const linkableStays = reachedStays(stayLinkRights);
export const linkableContacts = reachedContacts(contactLinkRights);

/** For stored ids that a form sends back. A limited user may save a record that refers to people outside of their company. */
export const anyStays = new Owned('stay', stays);
export const anyContacts = new Owned('contact', contacts, { name: (contact) => personName(contact) });

function reachedContacts(access: Access): Owned<Contact> {
  return new Owned('contact', contacts, {
    name: (contact) => personName(contact),
    reach: (asker) => {
      const [allowed, limit] = [may(asker.user, access), companyLimit(asker)];
      return ({ companyId }) => allowed && (!limit || companyId === limit);
    },
  });
}

function reachedStays(access: Access): Owned<Stay> {
  return new Owned('stay', stays, {
    reach: (asker) => {
      const [allowed, limit, people] = [may(asker.user, access), companyLimit(asker), contacts(asker.store)];
      return ({ contactId }) => allowed && (!limit || people.get(contactId)!.companyId === limit);
    },
    gone: (asker, id) => {
      const [merged] = mergedStays(asker.store).by('mergedId', id);
      const stay = ownStays.find(asker, merged?.stayId);
      return stay && `This stay has been merged into the one of ${stayInWords(asker.store, stay)}`;
    },
  });
}

/** The guest of a stay. Whoever may see the stay may see its guest. */
export const contactOf = (store: Store, { contactId }: Stay): Contact => contacts(store).get(contactId)!;

export const isStay = (record: Stay | Contact): record is Stay => 'contactId' in record;

/** The stays in these rooms, or of these contacts, that aren't over. */
export function staysToCome(
  { store, user }: Asker,
  ids: readonly (number | null)[],
  key: 'roomId' | 'contactId' = 'roomId',
): Stay[] {
  const today = todayOf(store, user.customerId);
  return [...new Set(ids)].flatMap((id) =>
    stays(store)
      .by(key, id)
      .filter(({ departure }) => departure >= today),
  );
}

export const personName = ({ firstName, lastName }: Pick<PersonFields, 'firstName' | 'lastName'>): string =>
  `${firstName} ${lastName}`.trim();

/** How messages and the change history name a stay: guest and confirmation number. */
export const stayInWords = (store: Store, stay: Stay): string =>
  [personName(contactOf(store, stay)), stay.confirmationNumber].filter(Boolean).join(', ');

export function contactName(store: Store, id: number | null): string {
  const contact = id ? contacts(store).get(id) : undefined;
  return contact ? personName(contact) : '';
}

const booked: number[] = [StayStatus.reserved, StayStatus.checkedIn, StayStatus.checkedOut];

/** Whether the stay occupies its room. */
export const isBooked = ({ statusFlag }: Stay): boolean => booked.includes(statusFlag);

/** The last day of a stay. It is earlier than the booked day if the guest has left early. */
export const lastDayOf = ({ statusFlag, endedOn, departure }: Stay): string =>
  statusFlag === StayStatus.checkedOut && endedOn && endedOn < departure ? endedOn : departure;

/** Whether a guest was expected, but the stay has passed without a check-in. */
export const hasNeverCome = (store: Store, stay: Stay): boolean =>
  stay.statusFlag === StayStatus.reserved && lastDayOf(stay) < todayOf(store, stay.customerId);

/** The stay with its real last day in place of the booked one. */
export function asStayed(stay: Stay): Stay {
  const departure = lastDayOf(stay);
  return departure === stay.departure ? stay : { ...stay, departure };
}

export {
  contactStatuses,
  contactStatusName,
  contactTypes,
  instanceTypes,
  stayStatuses,
  stayStatusName,
} from './choices.service.ts';
