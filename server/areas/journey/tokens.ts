/*
 * Registers three kinds of placeholders that put a stored order, a survey or a document link into
 * a message. Each looks up its entry by id on behalf of the sender and requires the right to see
 * journeys and an entry of the expected type. The order placeholders work in sequence: one with
 * the id selects the order and prints nothing, and later ones print its fields from the shared
 * state.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import { shownMoney } from '../../../src/app/shared/money/money.model.ts';
import type { Server } from '../../platform/server.ts';
import { addTokens, guestApp, type About } from '../guest-messages/render.service.ts';
import { ownEntries, type StoredEntry } from './journey.service.ts';
import { surveyText } from './survey-text.service.ts';

/** The lines of an order's text. The first line is the name of the service, and the others are the guest's instructions. */
const linesOf = ({ message }: StoredEntry['details']) => (message ?? '').split('\n');

/**
 * The keys are lower case because the lookup lowers the requested name. From 'Baby cot\nFor
 * tonight.', servicename gives 'Baby cot' unless the order has a serviceName of its own, and
 * specialinstructions gives 'For tonight.'. The eta is shown in the customer's time zone.
 */
const orderFields = new Map<string, (order: StoredEntry['details'], about: About) => unknown>([
  ['servicename', (order) => order.serviceName ?? linesOf(order)[0]],
  ['value', (order) => shownMoney(order.orderValue)],
  ['specialinstructions', (order) => linesOf(order).slice(1).join('\n')],
  [
    'eta',
    ({ requestTime }, { customer: { timeZone } }) =>
      requestTime &&
      new Date(requestTime).toLocaleString('en-US', { timeZone, dateStyle: 'medium', timeStyle: 'short' }),
  ],
  ['servicetype', (order) => order.serviceType],
  ['servicecategory', (order) => order.serviceCategory],
]);

/** Placeholders for forwarding an order or a survey. They contain its id, so the sender must be allowed to see it. */
export function addJourneyTokens(server: Server): void {
  const named = (type: StoredEntry['type'], id: string, { sender }: About) => {
    const entry =
      sender && may(sender, 'recordJourney')
        ? ownEntries.find({ store: server.store, user: sender }, Number(id))
        : undefined;
    // Orders and surveys share one id sequence in the store, so the id of a survey must not pass
    // as an order.
    return entry?.type === type ? entry : undefined;
  };

  addTokens(server, {
    name: 'order',
    refersBack: true,
    fill(field, about, state) {
      if (field.startsWith('id.')) {
        // The result is stored even if nothing was found. That clears an order chosen earlier, so
        // later fields can't show values of the wrong one.
        state.set('order', named('order', field.slice(3), about));
        return state.get('order') ? '' : undefined;
      }
      const [order, value] = [state.get('order') as StoredEntry | undefined, orderFields.get(field.toLowerCase())];
      // Without a chosen order or with an unknown field, the result is undefined. A known field
      // that has no value gives an empty text instead.
      return order && value && String(value(order.details, about) ?? '');
    },
  });

  addTokens(server, {
    name: 'surveygroup',
    fill(id, about) {
      const survey = named('group', id, about);
      return survey && surveyText(survey);
    },
  });

  addTokens(server, {
    name: 'link',
    fill(field, about) {
      // Expects the field in the form "type":"Document Link"|12, where 12 is the order's id. Other
      // text yields no id.
      const order = named('order', /^"type":"Document Link"\|(\d+)$/.exec(field)?.[1] ?? '', about);
      if (!order) return undefined;
      const { documentFile, encrypted } = order.details;
      // An order that exists but has no document file, or an encrypted one, gives an empty text
      // and no link.
      return documentFile && !encrypted ? guestApp(`document-${order.id}`, about) : '';
    },
  });
}
