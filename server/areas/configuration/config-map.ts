import { configGroups, type KeyDefinition } from '../../../src/app/core/config-keys.model.ts';
import { customers } from '../../platform/accounts.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { roomRuleInWords } from '../automation/room-rule.service.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { fieldHints } from './field-hints.ts';

holdsPlaceholders(customers, () => 'the configuration', 'id');

const secrets = Object.values(configGroups)
  .flatMap((group) => Object.entries<KeyDefinition>(group))
  .flatMap(([key, { secret }]) => (secret ? [key] : []));

/** The configuration for the console. All signed-in users get it, so for secrets it only says whether they are set. */
export function configMap({ store, customer }: Call) {
  const { config, id } = customer;
  const told = (key: string, value: unknown) => (secrets.includes(key) ? Number(Boolean(value)) : value);
  const settings = Object.fromEntries(Object.entries(config).map(([key, value]) => [key, { value: told(key, value) }]));
  return { ...settings, fieldHints: { value: { ...fieldHints, rateSchedule: roomRuleInWords(store, id) } } };
}

/** The automatic chat reply. Times that are not sent keep their values. */
export const autoReplyForm = {
  CHAT_AUTO_ACTIVE: field.flag().sentAs('status'),
  CHAT_AUTO_MESSAGE: field.text(1500).or('').sentAs('message'),
  CHAT_AUTO_START: field.text(40).or('').ifSent().sentAs('start'),
  CHAT_AUTO_END: field.text(40).or('').ifSent().sentAs('end'),
};

export function saveAutoReply({ store, customer, sent }: Call<typeof autoReplyForm>) {
  customers(store).update(customer.id, { config: { ...customer.config, ...sent } });
  return { status: 'saved' };
}
