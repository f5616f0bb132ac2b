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

const rights: Record<string, string> = {
  recordManager: 'Stays and their records',
  contactManager: 'Contacts',
  taskManager: 'Tasks',
  dashboard: 'Dashboard',
  chat: 'Staff chat',
  manage: 'Rooms, messages, surveys, offers and documents',
  admin: 'Administration and automation',
  alexa: 'Voice assistant responses',
  reports: 'Reports',
  invoices: 'Invoicing',
  posts: 'Feed',
  updateRecord: 'Edit record details',
  recordJourney: 'See the journey of a record',
  recordLabels: 'See the labels of a record',
  recordTasks: 'See the tasks of a record',
  recordDeals: 'See the options of a record',
  recordChat: 'Chat with guests',
  counterSignDocuments: 'Counter-sign documents',
  encryptedDocuments: 'Open encrypted documents',
  expenseReview: 'Review expenses',
};

export const allRights = Object.keys(rights);

export const securityOptions = Object.entries(rights).map(([securityOptionName, securityOptionDescription]) => ({
  securityOptionName,
  securityOptionDescription,
  allowed: 0,
}));
