/*
 * Lets staff list, add and edit the loyalty statuses of a customer. The forms translate the
 * client's field names into those of the stored record, and the replies are translated back.
 */
import type { LoyaltyType } from '../../../src/app/rooms/room.model.ts';
import { customers } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { type LoyaltyStatus, loyaltyStatuses, ownLoyaltyStatuses } from './loyalty.service.ts';

/**
 * The client calls it "title", but handlers receive it as "description", so the form can be spread
 * into the record.
 */
const description = field.text(200).sentAs('title');
const status = field.record(ownLoyaltyStatuses).sentAs('loyaltyId');

const listed = ({ id, description, active }: LoyaltyStatus): LoyaltyType => ({
  gueststatusid: id,
  description,
  active,
});

export const loyaltyArea: Area = {
  name: 'loyalty',
  setUp(server) {
    const unlimited = unlimitedUsers(server);
    const statuses = loyaltyStatuses(server.store);
    server.get('/loyalty/getLoyaltyTypesByCustomer/:customerId', 'everyone', (call) =>
      ownLoyaltyStatuses.list(call).map(listed),
    );
    // A new status starts active, and its owner comes from the call, not from the form.
    unlimited.post('/loyalty/newLoyaltyType', 'admin', { description }, ({ sent, customer }) => [
      listed(statuses.insert({ ...sent, active: 1, customerId: customer.id })),
    ]);
    unlimited.post('/loyalty/editLoyaltyType', 'admin', { status, description, active: field.flag() }, ({ sent }) => {
      // Takes out the record to be changed, so that just the description and the active flag are
      // written.
      const { status, ...form } = sent;
      return listed(statuses.update(status.id, form));
    });
  },
  sample({ store }) {
    for (const { id: customerId } of customers(store).all()) {
      for (const description of ['Basic', 'Silver', 'Gold'])
        loyaltyStatuses(store).insert({ customerId, description, active: 1 });
    }
  },
};
