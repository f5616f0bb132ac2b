/** Every right that a user can be given, with the words that the administration shows for it. */
export const rights = {
  recordManager: 'Stays and their records',
  contactManager: 'Contacts',
  taskManager: 'Tasks',
  dashboard: 'Dashboard',
  chat: 'Staff chat',
  manage: 'Companies, messages, surveys, offers, documents and rates',
  admin: 'Administration and automation. Rooms and buildings also need the right for messages',
  alexa: 'Voice assistant responses',
  reports: 'Reports in the navigation',
  invoices: 'Invoices, payments and expenses',
  posts: 'Feed',
  updateRecord: 'Edit record details',
  recordJourney: 'Read and write the journey of a record',
  recordLabels: 'See the labels of a record',
  recordTasks: 'See the tasks of a record and work on them',
  recordDeals: 'See and change the options of a record',
  recordChat: 'Chat with guests',
  counterSignDocuments: 'Counter-sign documents',
  encryptedDocuments: 'Open encrypted documents',
  expenseReview: 'Review expenses. This also needs the right for invoices',
};

export type Right = keyof typeof rights;

/** Who may: those with this right, the operators of the service, any of several of these, or every signed-in user. */
export type Access = Right | 'superAdmin' | readonly (Right | 'superAdmin')[] | 'everyone';

/** A contact's own page belongs to the list of contacts as much as to the records. */
export const contactPage: Access = ['recordManager', 'contactManager'];

export function may(
  user: { security?: Partial<Record<Right, number>>; superAdmin?: boolean },
  access: Access,
): boolean {
  if (access === 'everyone') return true;
  return [access]
    .flat()
    .some((right) => (right === 'superAdmin' ? user.superAdmin : Number(user.security?.[right]) === 1));
}
