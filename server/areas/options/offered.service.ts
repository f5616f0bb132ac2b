import { bookedOption } from '../../../src/app/records/open-record.model.ts';
import { waitingStatuses } from '../../../src/app/records/stay-status.model.ts';
import type { Asker } from '../../platform/owned.ts';
import type { About } from '../messages/render.service.ts';
import { canHave } from '../records/editing/availability.service.ts';
import { houseOf } from '../records/room-nights.service.ts';
import { type Option, options, refusedOption } from './options.service.ts';

/**
 * In the order of a quote: what a stay or a contact has booked, and what they can still have. A lead has booked nothing,
 * whatever its options say, as a booking may have fallen through. A document names all but the refused ones.
 */
export function offeredOptions(asker: Asker, { stay, contact, isDocument }: Omit<About, 'customer'>): Option[] {
  const { store } = asker;
  const found = stay ? options(store).by('stayId', stay.id) : options(store).by('contactId', contact?.id ?? 0);
  if (!found.length) return [];
  const house = houseOf(asker);
  const isLead = stay && waitingStatuses.includes(stay.statusFlag);
  const isBooked = ({ statusId }: Option) => statusId === bookedOption && !isLead;
  const isOpen = ({ expirationDate, roomId }: Option) =>
    !(expirationDate && expirationDate < house.today) && (!stay || canHave(house, stay, roomId));
  return found
    .filter((one) => one.statusId !== refusedOption && (isDocument || isBooked(one) || isOpen(one)))
    .sort((one, other) => one.dealIndex - other.dealIndex);
}
