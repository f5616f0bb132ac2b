import { read } from '../../../../platform/fields.ts';
import { orderLine, placeOrder } from '../../../guest-services/ordering.service.ts';
import { affected, needed, type Perform } from './action-call.ts';

/** Orders a service once, for the stay or else for the contact. */
export const orderService: Perform = (of) => {
  const { server, call, action, record } = of;
  const line = read(call, orderLine, { serviceItemId: action.serviceitemId });
  placeOrder(server, call, record.stay ?? needed(record, 'contact'), line);
  return affected(of);
};
