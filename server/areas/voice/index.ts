/*
 * Keeps one answer for each customer and intent of the voice assistant. Reading goes through the
 * fixed list of intents and joins the customer's stored answers to it, so intents without an
 * answer appear too. Saving looks for an existing answer first and either changes it or adds one.
 */
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import type { Asker, OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';

/** The ids are positions in this list, so add new intents only at its end. */
const intents = numbered('voicecommandId', 'voicecommandname', [
  'Wi-Fi',
  'Check-out Time',
  'Breakfast',
  'Parking',
  'Laundry',
  'Front Desk',
]);

const answers = (store: Store) =>
  store.collection<OwnedRecord & { voicecommandId: number; voiceresponse: string }>('voiceAnswers');

/**
 * Searches only the answers of the asking user's customer, so the same intent id can be stored
 * once for each customer.
 */
const findAnswer = ({ store, user }: Asker, intentId: number) =>
  answers(store)
    .by('customerId', user.customerId)
    .find(({ voicecommandId }) => voicecommandId === intentId);

const form = {
  voicecommandId: field.choice(intents, 'voicecommandId', 'voicecommandname'),
  voiceresponse: field.text(100_000).or('').titled('Response'),
};

/** The answers of the voice assistant for guests. The assistant itself is another program. */
export const voiceArea: Area = {
  name: 'voice',
  setUp(server) {
    server.get('/alexa/getCustomerIntentResponses', 'alexa', (call) =>
      intents.map((intent) => {
        // Without a stored answer the empty object lets the defaults apply: a null id and a blank
        // response.
        const { id = null, voiceresponse = '' } = findAnswer(call, intent.voicecommandId) ?? {};
        return { ...intent, voiceuserinterfaceId: id, voiceresponse };
      }),
    );
    unlimitedUsers(server).post('/alexa/saveCustomerIntentResponse', 'alexa', form, (call) => {
      const { store, sent, customer } = call;
      // This lookup is what keeps a second answer for the same intent from being added. The first
      // save gives the new id back, later ones only a status.
      const before = findAnswer(call, sent.voicecommandId);
      if (!before) return { insertId: answers(store).insert({ ...sent, customerId: customer.id }).id };
      answers(store).update(before.id, sent);
      return { status: 'saved' };
    });
  },
  // The index is shifted by one to match the intent ids: the first text belongs to 1, Wi-Fi, and
  // the fourth to 4, Parking. Laundry and Front Desk start without an answer.
  sample({ store }) {
    [
      'Our network is called Harbour Guest. The password is on the sleeve of your key card.',
      'Check-out is at eleven. If you would like to stay longer, just ask the front desk.',
      'Breakfast is served on the ground floor from seven to ten, on weekends until eleven.',
      'The garage is below the main house and costs eighteen dollars a day.',
    ].forEach((voiceresponse, index) =>
      answers(store).insert({ customerId: 1, voicecommandId: index + 1, voiceresponse }),
    );
  },
};
