/*
 * Holds the fixed choices for languages, notification channels and rights. The lists for channels
 * and rights derive from models under src/app, so an entry added there appears here by itself.
 */
import { notificationChannels } from '../../../src/app/core/channels.model.ts';
import { rights } from '../../../src/app/core/session/rights.model.ts';
import { field } from '../../platform/fields.ts';

export const languages = [
  { languageCode: 'en', languageName: 'English' },
  { languageCode: 'de', languageName: 'Deutsch' },
  { languageCode: 'es', languageName: 'Español' },
  { languageCode: 'fr', languageName: 'Français' },
  { languageCode: 'it', languageName: 'Italiano' },
  { languageCode: 'pt', languageName: 'Português' },
];

export const channel = field.choice(notificationChannels, 'refNotificationTypeId', 'refNotificationTypeDescription');

export const emailChannel = 3;

export const allRights = Object.keys(rights);

/**
 * The key in rights becomes the name and its value the description. Each option starts with
 * allowed at 0.
 */
export const securityOptions = Object.entries(rights).map(([securityOptionName, securityOptionDescription]) => ({
  securityOptionName,
  securityOptionDescription,
  allowed: 0,
}));
