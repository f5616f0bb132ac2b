import { computed, inject } from '@angular/core';

import { TranslationService } from '../core/translation.service';
import { isResponsible, type Task, TaskStatus, type TaskUser } from './task.model';

/** The customer's words for a guest and a room, and the address of a stay's page. */
export function injectWords() {
  const translation = inject(TranslationService);
  return computed(() => ({
    guest: translation.guestWord,
    room: translation.items['roomAlt'] || 'Room',
    stays: `/main/records/${translation.guestWord.toLowerCase()}`,
  }));
}

export const personName = ({ firstName, lastName }: Pick<TaskUser, 'firstName' | 'lastName'>): string =>
  `${firstName ?? ''} ${lastName ?? ''}`.trim();

/** Each responsible user once. */
export function responsibleList({ fullUsers = [] }: Task): string {
  const responsible = fullUsers.filter((user) => user.userId && isResponsible(user));
  return [...new Map(responsible.map((user) => [user.userId, personName(user) || 'n-a'])).values()].join(' | ');
}

/** The class of a status's `.badge`. */
export const statusTones: Record<number, string | undefined> = {
  [TaskStatus.complete]: 'good',
  [TaskStatus.canceled]: 'bad',
  [TaskStatus.inProgress]: 'active',
  [TaskStatus.hold]: 'warning',
};

/** White or black, whichever reads better on a label's colour. */
export function inkOn(colour: string | null | undefined): string {
  const digits = (colour || '#555').replace(/^#(\w)(\w)(\w)$/, '#$1$1$2$2$3$3');
  const [red, green, blue] = [1, 3, 5].map((at) => (parseInt(digits.slice(at, at + 2), 16) / 255) ** 2.2);
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue! > 0.18 ? '#000' : '#fff';
}
