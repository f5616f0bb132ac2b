/*
 * Shapes a customer's configuration for reading and saves the automatic chat reply into it. The
 * form's field names are the configuration keys themselves, so a save can spread the sent values
 * straight over the existing ones.
 */
import { customers, type Customer } from '../../platform/accounts.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';

/**
 * Wraps each value in an object: { a: 1 } becomes { a: { value: 1 } }.
 */
export function configMap({ config }: Customer) {
  return Object.fromEntries(Object.entries(config).map(([key, value]) => [key, { value }]));
}

/** Times that aren't sent stay as they are. */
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
