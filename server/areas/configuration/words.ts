/*
 * Lets a customer replace some of the console's words, and serves fixed texts in two languages.
 * The replacements sit in the customer's words by key, and a key that is missing there means the
 * default. Administrators get the known terms in groups with their current values and send the
 * same shape back, while the plain list holds just the pairs that are set. The fixed texts depend
 * only on the language code.
 */
import type { TranslationGroup } from '../../../src/app/core/translation.service.ts';
import { customers, type Customer } from '../../platform/accounts.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';

/** The console's words that a customer can replace, each with its meaning. */
const terms: Record<string, Record<string, string>> = {
  'People and stays': {
    guestAlt: 'Guest',
    staysAlt: 'Stays that belong to another one',
    arrivedAlt: 'Arrival date',
    departedAlt: 'Departure date',
    confirmationNum: 'Confirmation number of a booking',
    loyaltyAlt: 'Loyalty status',
  },
  'Rooms and offers': { roomAlt: 'Room', offers: 'Offers' },
  Headings: { customerDetails: 'Details of a record', contactDetails: 'Details of a new contact' },
};

/**
 * Goes through the known terms and not the stored words, so every term appears, with an empty
 * value where the customer has no word of their own.
 */
function groupedWords({ words }: Customer): TranslationGroup[] {
  return Object.entries(terms).map(([group, known]) => ({
    group,
    items: Object.entries(known).map(([key, description]) => ({ key, value: words[key] ?? '', description })),
  }));
}

const wordsForm = {
  groupedTranslate: field.list({ items: field.list({ key: field.text(), value: field.text(100).optional() }) }),
};

/** Saves the customer's own words. If a word is empty, the console uses its default again. */
function saveWords({ store, customer, sent }: Call<typeof wordsForm>) {
  const known = Object.values(terms).flatMap((group) => Object.keys(group));
  // Works on a copy that starts with the present words, so a term missing in the request keeps its
  // value.
  const words = { ...customer.words };
  for (const { key, value } of sent.groupedTranslate.flatMap(({ items }) => items)) {
    // The empty case comes before the check for known keys, so a stored word can be removed even
    // if its key isn't in terms. A filled value under an unknown key is ignored without an error.
    // If a key is sent twice, the last one counts.
    if (!value) delete words[key];
    else if (known.includes(key)) words[key] = value;
  }
  customers(store).update(customer.id, { words });
  return { status: 'saved' };
}

const texts = {
  en: {
    any_submit: 'Submit',
    attach_file: 'Attach file',
    attach_remove: 'Remove',
    survey_response: 'Your response',
    survey_add_info: 'Additional information',
    survey_file_desc: 'Choose a photo or a file',
    snackbar_surveysubmitted: 'Survey submitted',
  },
  es: {
    any_submit: 'Enviar',
    attach_file: 'Adjuntar archivo',
    attach_remove: 'Quitar',
    survey_response: 'Su respuesta',
    survey_add_info: 'Información adicional',
    survey_file_desc: 'Elija una foto o un archivo',
    snackbar_surveysubmitted: 'Encuesta enviada',
  },
};

/**
 * Falls back to English, so 'fr' gets the English texts. The test is for own properties, because a
 * code such as 'toString' would otherwise find an inherited one.
 */
const systemTexts = (languageCode: string) =>
  texts[Object.hasOwn(texts, languageCode) ? (languageCode as keyof typeof texts) : 'en'];

export function addWords(server: Server): void {
  server.get('/configuration/translate', 'everyone', ({ customer }) =>
    Object.entries(customer.words).map(([key, value]) => ({ key, value })),
  );
  server.get('/configuration/groupedTranslate', 'admin', ({ customer }) => groupedWords(customer));
  unlimitedUsers(server).post('/configuration/saveTranslate', 'admin', wordsForm, saveWords);
  const asked = { languageCode: field.text(20).or('en') };
  server.get('/languageOpen/getSystemTranslation', 'everyone', asked, ({ sent }) => systemTexts(sent.languageCode));
}
