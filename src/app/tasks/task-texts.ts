import { computed, inject } from '@angular/core';

import { TranslationService } from '../core/translation.service';
import { isResponsible, type Task, TaskStatus, type TaskUser } from './task.model';

/** The customer's words for "guest" and "room", and the address of a stay's page. */
export function injectWords() {
  const translation = inject(TranslationService);
  return computed(() => ({
    guest: translation.guestWord,
    room: translation.items['roomAlt'] || 'Room',
    stays: `/main/records/${translation.stayWord}`,
  }));
}

export const personName = ({ firstName, lastName }: Pick<TaskUser, 'firstName' | 'lastName'>): string =>
  `${firstName ?? ''} ${lastName ?? ''}`.trim();

/** The names of the responsible users, without duplicates. */
export function responsibleList({ fullUsers = [] }: Task): string {
  const responsible = fullUsers.filter((user) => user.userId && isResponsible(user));
  return [...new Map(responsible.map((user) => [user.userId, personName(user) || 'n-a'])).values()].join(' | ');
}

/** The CSS class that colours the badge of each status. */
export const statusTones: Record<number, string | undefined> = {
  [TaskStatus.complete]: 'good',
  [TaskStatus.canceled]: 'bad',
  [TaskStatus.inProgress]: 'active',
  [TaskStatus.hold]: 'warning',
};
