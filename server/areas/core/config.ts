import { customers, type Customer } from '../../platform/accounts.ts';
import { isOn, optionalText } from '../../platform/read.ts';
import type { RequestCall } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';

export function configMap({ config }: Customer) {
  return Object.fromEntries(Object.entries(config).map(([key, value]) => [key, { value }]));
}

export function saveAutoReply(store: Store, { customer, body }: RequestCall) {
  const config: Record<string, unknown> = {
    ...customer.config,
    CHAT_AUTO_ACTIVE: isOn(body['status']) ? 1 : 0,
    CHAT_AUTO_MESSAGE: optionalText(body['message'], 'message', 1500) ?? '',
  };
  // Times that aren't sent stay as they are.
  for (const [key, name] of [
    ['CHAT_AUTO_START', 'start'],
    ['CHAT_AUTO_END', 'end'],
  ] as const) {
    const time = optionalText(body[name], name, 40);
    if (time !== undefined) config[key] = time;
  }
  customers(store).update(customer.id, { config });
  return { status: 'saved' };
}
