import { bookedOption } from '../../../src/app/records/open-record.model.ts';
import type { Asker } from '../../platform/owned.ts';
import { canHave } from '../records/editing/availability.service.ts';
import type { Contact, Stay } from '../records/records.service.ts';
import { type House, houseOf } from '../records/room-nights.service.ts';
import { type Option, options, refusedOption } from './options.service.ts';

/** Those that a stay or a contact can still have, in the order of a quote: what a message offers. */
export function offeredOptions(asker: Asker, { stay, contact }: { stay?: Stay; contact?: Contact }): Option[] {
  const { store } = asker;
  const found = stay ? options(store).by('stayId', stay.id) : options(store).by('contactId', contact?.id ?? 0);
  if (!found.length) return [];
  const house = houseOf(asker);
  return found
    .filter((one) => isOpen(house, one) && (!stay || canHave(house, stay, one.roomId)))
    .sort((one, other) => one.dealIndex - other.dealIndex);
}

const isOpen = ({ today }: House, { statusId, expirationDate }: Option): boolean =>
  statusId === bookedOption || (statusId !== refusedOption && !(expirationDate && expirationDate < today));
