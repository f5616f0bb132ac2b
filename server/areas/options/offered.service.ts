import { bookedOption } from '../../../src/app/records/open-record.model.ts';
import type { Asker } from '../../platform/owned.ts';
import type { About } from '../messages/render.service.ts';
import { canHave } from '../records/editing/availability.service.ts';
import { houseOf } from '../records/room-nights.service.ts';
import { type Option, options, refusedOption } from './options.service.ts';

/** In the order of a quote: what was booked, and what a stay or a contact can still have. A document names the others too. */
export function offeredOptions(asker: Asker, { stay, contact, isDocument }: Omit<About, 'customer'>): Option[] {
  const { store } = asker;
  const found = stay ? options(store).by('stayId', stay.id) : options(store).by('contactId', contact?.id ?? 0);
  if (!found.length) return [];
  const house = houseOf(asker);
  const isOpen = ({ expirationDate, roomId }: Option) =>
    !(expirationDate && expirationDate < house.today) && (!stay || canHave(house, stay, roomId));
  return found
    .filter((one) => one.statusId === bookedOption || (one.statusId !== refusedOption && (isDocument || isOpen(one))))
    .sort((one, other) => one.dealIndex - other.dealIndex);
}
