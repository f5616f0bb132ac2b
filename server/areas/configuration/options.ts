/*
 * Lists a customer's options for the configuration page and saves them one at a time. Two kinds
 * share one list and one form: options defined in configGroups, kept in the customer's config, and
 * pages of the guest app's menu, kept in its nav array. The key decides the kind: a save first
 * looks in the definitions, and a key not found there must be a page. Secrets go out only as dots,
 * which a later save recognises as unchanged.
 */
import type { ConfigGroup, ConfigOption } from '../../../src/app/administration/configuration/configuration.model.ts';
import { configGroups, type ConfigKey, type KeyDefinition } from '../../../src/app/core/config-keys.model.ts';
import { isOn } from '../../../src/app/core/stored-values.model.ts';
import { customers, type Customer } from '../../platform/accounts.ts';
import { tokenDigest } from '../../platform/credentials.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Field, read } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { changeGuestApp, guestAppOf, navPages } from './guest-app.ts';

/**
 * Flattens the groups into one lookup by key. If a key stood in two groups, the later definition
 * would win.
 */
const definitions = new Map(Object.values(configGroups).flatMap((group) => Object.entries<KeyDefinition>(group)));

const disconnect: ConfigOption = {
  configKey: 'QB_DISCONNECT',
  title: 'Disconnect QuickBooks',
  description: 'The console can no longer read and write your books.',
  dataType: 'qbDisconnect',
  value: null,
};

/** Shown in place of a secret that is set. */
const dots = '••••••••';

/**
 * Turns a stored value into what the page may see: a secret becomes dots if set and null if not, a
 * boolean becomes the result of isOn, and other values pass unchanged.
 */
function shownValue({ dataType, secret }: KeyDefinition, stored: unknown): unknown {
  if (secret) return stored ? dots : null;
  return dataType === 'boolean' ? isOn(stored) : stored;
}

export function groupedConfig(call: Call): ConfigGroup[] {
  const groups = Object.entries(configGroups).map(([title, keys]) => ({
    title,
    config: Object.entries<KeyDefinition>(keys).flatMap(([configKey, definition]): ConfigOption[] => {
      const stored = call.customer.config[configKey as ConfigKey] ?? null;
      const option = { configKey, ...definition, value: shownValue(definition, stored) };
      // While the accounting button's stored value is on, a second entry for disconnecting follows
      // it, so one definition can give two options. This is why the outer call is flatMap.
      return definition.dataType === 'qbbutton' && isOn(stored) ? [option, disconnect] : [option];
    }),
  }));
  const { nav } = guestAppOf(call);
  const entries = navPages.map(({ key, title, description }): ConfigOption => {
    // Relies on nav holding an entry for each page in navPages.
    const { active, iconLabel, iconPath } = nav.find((entry) => entry.key === key)!;
    return { configKey: key, title, description, dataType: 'nav', value: active, iconLabel, iconPath };
  });
  return [...groups, { title: 'Concierge Navigation', config: entries }];
}

/**
 * The value stays unread here because its type depends on the key. saveOption reads it once the
 * definition is known.
 */
export const optionForm = {
  configKey: field.oneOf([...definitions.keys(), ...navPages.map(({ key }) => key)]),
  value: field.unread(),
  iconLabel: field.text(60).optional().titled('Label'),
  iconPath: optionalFile,
};

/** Saves an option. The server knows the type of its value and ignores the one in the request. */
export function saveOption(call: Call<typeof optionForm>) {
  const { configKey, value, iconLabel, iconPath } = call.sent;
  const definition = definitions.get(configKey);
  // Dots that come back mean that the secret wasn't edited. This must come before the read,
  // because secretField refuses a text that contains a dot character.
  if (definition?.secret && value === dots) return { status: 'saved' };
  if (definition) {
    const checked = read(call, valueField(definition), value, definition.title);
    return setConfig(call.store, call.customer, configKey as ConfigKey, checked);
  }
  const { title } = navPages.find(({ key }) => key === configKey)!;
  // A page saved without a label gets its title as the label.
  const changes = { active: isOn(value), iconLabel: iconLabel ?? title, iconPath };
  const nav = guestAppOf(call).nav.map((entry) => (entry.key === configKey ? { ...entry, ...changes } : entry));
  return changeGuestApp(call, { nav });
}

/** An empty option is removed from the configuration, because some code checks only whether the key exists. */
export function setConfig(store: Store, customer: Customer, key: ConfigKey, value: unknown) {
  const config = { ...customer.config, [key]: value };
  // The delete works on the copy, so the customer's record changes only through the update. Only
  // null removes a key; a value such as false or 0 stays stored.
  if (value === null) delete config[key];
  customers(store).update(customer.id, { config });
  return { status: 'saved' };
}

/** This server never uses the secret for a real service, so it stores only a digest. */
const secretField = field
  .text()
  .must('typed anew as a whole', (text) => !text.includes('•'))
  .map((text) => tokenDigest(text))
  .optional();

/**
 * Picks the field that checks a value by its definition. Secrets are tested first, whatever their
 * data type, so that the digest replaces the typed text.
 */
function valueField({ dataType, email, secret, options = [] }: KeyDefinition): Field<unknown> {
  if (secret) return secretField;
  switch (dataType) {
    case 'boolean':
      return field.flag();
    case 'int':
      return field.wholeNumber(-1_000_000, 1_000_000).optional();
    case 'select':
      return field.oneOf(options.map(({ value }) => value)).optional();
    case 'time':
      return field.timeOfDay().optional();
    case 'text':
      return (email ? field.email() : field.text()).optional();
    case 'textarea':
      return field.exactText(5000).optional();
    case 'html':
      return field.exactText(200_000).optional();
    case 'qbbutton':
      throw new Refusal(400, 'Use the button to connect the accounting system');
  }
}
