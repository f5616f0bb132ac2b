export interface NotificationChannel {
  refNotificationTypeId: number;
  refNotificationTypeDescription: string;
}

/** The ways in which a message reaches somebody, in id order: `UsersService` takes entries out by their position. */
export const notificationChannels: NotificationChannel[] = [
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
].map((name, index) => ({ refNotificationTypeId: index + 1, refNotificationTypeDescription: name }));
