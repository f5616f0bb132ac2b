/*
 * Supplies two kinds of wording: a customer's own words as a list of pairs, and a fixed table of
 * interface texts by language.
 */
import type { Customer } from '../../platform/accounts.ts';

export function translationEntries({ words }: Customer) {
  return Object.entries(words).map(([key, value]) => ({ key, value }));
}

/**
 * The keys are the same in each language. A key that is only in one table has no fallback in the
 * other.
 */
const texts: Record<string, Record<string, string>> = {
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
 * The fallback is for a whole language: "fr" gets the English table.
 */
export const systemTexts = (languageCode = 'en') => texts[languageCode] ?? texts['en'];
