import { bookedOption } from '../../../src/app/records/open-record.model.ts';
import { waitingStatuses } from '../../../src/app/records/stay-status.model.ts';
import type { Asker } from '../../platform/owned.ts';
import type { About } from '../guest-messages/render.service.ts';
import { canHave } from './free-rooms.service.ts';
import { type Option, options, refusedOption } from './options.service.ts';
import { houseOf } from './room-nights.service.ts';

/**
 * The options for a quote, in order: booked ones and those that are still available. For a lead, booked options count as open,
 * because the booking may have been cancelled. A document contains all options that were not refused.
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
    .filter((option) => option.statusId !== refusedOption && (isDocument || isBooked(option) || isOpen(option)))
    .sort((a, b) => a.dealIndex - b.dealIndex);
}
