import { customers, type Customer } from '../../platform/accounts.ts';
import { isOn, optionalText } from '../../platform/read.ts';
import type { Call } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';

export function configMap({ config }: Customer) {
  return Object.fromEntries(Object.entries(config).map(([key, value]) => [key, { value }]));
}

export function saveAutoReply(store: Store, { customer, body }: Call) {
  const config: Record<string, unknown> = {
    ...customer.config,
    CHAT_AUTO_ACTIVE: isOn(body['status']) ? 1 : 0,
    CHAT_AUTO_MESSAGE: optionalText(body['message'], 'message', 1500) ?? '',
  };
  if (isOn(body['status'])) {
    config['CHAT_AUTO_START'] = optionalText(body['start'], 'start', 40) ?? null;
    config['CHAT_AUTO_END'] = optionalText(body['end'], 'end', 40) ?? null;
  }
  customers(store).update(customer.id, { config });
  return { status: 'saved' };
}
