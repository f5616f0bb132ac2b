import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import type { RecordStatus } from '../../../../src/app/records/record.model.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Server } from '../../../platform/server.ts';
import { ownViews } from '../../record-views/record-view.service.ts';
import { contactStatuses, contactTypes, instanceTypes, stayStatuses } from '../../records/choices.service.ts';
import { contactRights, mergedStays, ownContacts, ownStays, stayRights } from '../../records/records.service.ts';

/** The short lists of choices for forms and filters, and the check whether the user may open a record. */
export function addReferenceLists(server: Server): void {
  server.get('/guest/getCustomerStatuses', 'everyone', { contacts: field.flag() }, ({ sent }) =>
    sent.contacts ? contactStatuses : stayStatuses,
  );
  const ofView = { view: field.record(ownViews).sentAs('customerrecordviewId') };
  server.get('/guest/getCustomerStatusesByRecordView', 'everyone', ofView, ({ sent: { view } }): RecordStatus[] =>
    stayStatuses
      .filter(({ statusflag }) => view.statusFlag.includes(statusflag))
      .map((status) => ({ ...status, defaultstatus: view.defaultstatusFlag.includes(status.statusflag) ? 1 : 0 })),
  );
  server.post(recordAddresses.contactTypes, 'everyone', () => contactTypes);
  server.post(recordAddresses.instanceTypes, 'everyone', () => instanceTypes);

  // The request holds the same number in both ids. `type` says which one is meant.
  const asked = { type: field.text(20).optional(), guestId: field.id().or(0), guestMasterId: field.id().or(0) };
  server.post('/checkGuestCustomer', contactRights, asked, (call) => {
    if (call.sent.type === 'contact') ownContacts.get(call, call.sent.guestMasterId);
    // A merged stay may be opened: its page leads on to the remaining stay.
    else if (!mergedInto(call, call.sent.guestId)) ownStays.get(call, call.sent.guestId);
    return { status: 'allowed' };
  });
  server.post(recordAddresses.mergedInto, stayRights, { guestId: field.id() }, (call) => ({
    guestId: mergedInto(call, call.sent.guestId) ?? null,
  }));
}

const mergedInto = (asker: Asker, stayId: number): number | undefined =>
  ownStays.find(asker, mergedStays(asker.store).by('mergedId', stayId)[0]?.stayId)?.id;
