/*
 * Registers the endpoints that list, save and delete the options of a stay or a contact, plus two
 * fixed lists that the client chooses from. Those lists go to 'everyone', while the option
 * endpoints ask for `optionRights`. Saving is left to `saveOption`, and `sentOption` then turns
 * stored options into the shape that the client knows.
 */
import type { Deal } from '../../../../src/app/records/open-record.model.ts';
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../../../platform/area.ts';
import { field } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { leaseRateTypes, options, optionStatuses, ownOptions, type Option } from '../../records/options.service.ts';
import { rooms, roomTypes } from '../../rooms/rooms.service.ts';
import { addSampleOptions } from './sample.ts';
import { announceOption, optionFields, optionForm, optionRights, owner, saveOption } from './saving.service.ts';

/** Options are rooms that are offered to a stay or a contact. */
export const optionsArea: Area = {
  name: 'options',
  setUp(server) {
    const { store } = server;
    server.get('/deals/getLeaseRateTypes', 'everyone', () => leaseRateTypes);
    server.post(recordAddresses.optionStatuses, 'everyone', () => optionStatuses);

    server.post('/deals/getDeals', optionRights, { ...owner, dealId: field.id().optional() }, (call) => {
      const { stay, contact, dealId } = call.sent;
      // If both a stay and a contact are sent, the stay wins. With neither, the answer is empty.
      const own = stay
        ? ownOptions.by(call, 'stayId', stay.id)
        : contact
          ? ownOptions.by(call, 'contactId', contact.id)
          : [];
      // Equal indexes fall back to the id: indexes 1, 0, 0 with ids 4, 7, 5 are sent as 5, 7, 4.
      return own
        .filter(({ id }) => !dealId || id === dealId)
        .sort((a, b) => a.dealIndex - b.dealIndex || a.id - b.id)
        .map((option) => sentOption(store, option));
    });

    server.post('/deals/saveDeal', optionRights, optionForm, (call) => sentOption(store, saveOption(server, call)));

    const deleting = { deals: field.list({ dealId: field.record(ownOptions) }) };
    server.post(recordAddresses.deleteOptions, optionRights, deleting, (call) => {
      for (const { dealId: option } of call.sent.deals) {
        options(store).remove(option.id);
        // Works after the removal, because it needs only the owner's id from the record in hand.
        announceOption(server, call, option);
      }
      return { status: 'deleted' };
    });
  },
  sample: addSampleOptions,
};

function sentOption(store: Store, stored: Option): Deal {
  // `contactId` changes its meaning here: the stored one is the owner and leaves as
  // `guestMasterId`, while the client's `contactId` is `aboutContactId`.
  const { id, stayId, contactId, roomId, statusId, aboutContactId, ...option } = stored;
  const room = rooms(store).get(roomId ?? 0);
  return {
    ...option,
    dealId: id,
    customerGuestInstanceId: stayId,
    guestMasterId: contactId,
    customerTabletId: roomId,
    contactId: aboutContactId,
    dealStatusId: statusId,
    dealStatusName: optionFields.statusId.inWords(statusId, store),
    label: room?.LocationNumber ?? null,
    roomTypeName: roomTypes(store).get(room?.roomTypeId ?? 0)?.roomTypeName ?? null,
  };
}
