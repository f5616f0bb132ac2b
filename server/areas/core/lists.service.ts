import { rights } from '../../../src/app/core/rights.model.ts';

export const languages = [
  { languageCode: 'en', languageName: 'English' },
  { languageCode: 'de', languageName: 'Deutsch' },
  { languageCode: 'es', languageName: 'Español' },
  { languageCode: 'fr', languageName: 'Français' },
  { languageCode: 'it', languageName: 'Italiano' },
  { languageCode: 'pt', languageName: 'Português' },
];

/** In id order: the console takes entries out by their position. */
export const notificationTypes = [
  'All Channels',
  'Text Message',
  'Email',
  'Push',
  'Text and Email',
  'Text and Push',
  'Email and Push',
  'Text, then Email',
  'Email, then Text',
  'Push, then Text',
  'Push, then Email',
  'Fax',
].map((notificationType, index) => ({ notificationTypeId: index + 1, notificationType }));

export const allRights = Object.keys(rights);

export const securityOptions = Object.entries(rights).map(([securityOptionName, securityOptionDescription]) => ({
  securityOptionName,
  securityOptionDescription,
  allowed: 0,
}));
