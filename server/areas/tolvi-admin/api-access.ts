/*
 * Lets super-admins see and change each customer's API key and the two switches for what may use
 * it. The key is kept with the booking widget and the switches in `apiAccess`, and the list joins
 * both for each customer. A key held by more than one customer blocks changes to the switches
 * until one of them gets a different key.
 */
import { randomUUID } from 'node:crypto';

import {
  apiChannels,
  type ApiCustomerAccess,
  duplicateKeyText,
} from '../../../src/app/tolvi-admin/tolvi-admin.model.ts';
import { customers } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';
import type { OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { widgetKeyOf, widgetKeys } from '../booking-widget/widget.service.ts';
import { anyCustomerId } from './any-customer.ts';

type Access = OwnedRecord & Pick<ApiCustomerAccess, 'extensionActive' | 'bookingWidgetActive'>;

export const apiAccess = (store: Store) => store.collection<Access>('apiAccess');

/**
 * Stands in for a customer without a record, and fills the record that the first change creates.
 */
const closed = { extensionActive: false, bookingWidgetActive: false };
const switching = { apiCustomerId: anyCustomerId, type: field.oneOf(apiChannels), access: field.flag().map(Boolean) };
const keying = { apiCustomerId: anyCustomerId, customerKey: field.text(200).or('').titled('Customer Key') };

export function addApiAccess(server: Server): void {
  const { store } = server;
  // The owner's own record doesn't count, so saving a customer's current key again is not a
  // conflict.
  const isShared = (key: string, ownerId: number) =>
    widgetKeys(store)
      .by('customerKey', key)
      .some(({ customerId }) => customerId !== ownerId);

  server.post('/tolviAdmin/getAPICustomerInfo', 'superAdmin', () =>
    [...customers(store).all()].map(({ id, name }): ApiCustomerAccess => {
      const { extensionActive, bookingWidgetActive } = apiAccess(store).by('customerId', id)[0] ?? closed;
      const { customerKey } = widgetKeyOf(store, id);
      const duplicateKey = isShared(customerKey, id);
      // This is only a suggestion, new with each listing and not stored. It takes effect when it
      // is sent back to `updateCustomerKey`.
      const recommendedKey = duplicateKey ? randomUUID() : null;
      return {
        customerId: id,
        customerName: name,
        extensionActive,
        bookingWidgetActive,
        customerKey,
        duplicateKey,
        recommendedKey,
      };
    }),
  );

  server.post('/tolviAdmin/updateApiAccess', 'superAdmin', switching, ({ sent }) => {
    const { apiCustomerId: customerId, type, access } = sent;
    // Switching off is refused too, because `access` isn't looked at here.
    if (isShared(widgetKeyOf(store, customerId).customerKey, customerId)) throw new Refusal(409, duplicateKeyText);
    const before =
      apiAccess(store).by('customerId', customerId)[0] ?? apiAccess(store).insert({ ...closed, customerId });
    // The type "extension" becomes `extensionActive`, so each value of `apiChannels` needs a field
    // of that form in `Access`.
    apiAccess(store).update(before.id, { [`${type}Active`]: access });
    return { status: 'saved' };
  });

  server.post('/tolviAdmin/updateCustomerKey', 'superAdmin', keying, ({ sent: { apiCustomerId, customerKey } }) => {
    if (isShared(customerKey, apiCustomerId)) throw new Refusal(409, duplicateKeyText);
    widgetKeys(store).update(widgetKeyOf(store, apiCustomerId).id, { customerKey });
    return { status: 'saved' };
  });
}
