import { computed, inject } from '@angular/core';

import { withRows } from '../../core/requests/loaded-list';
import { GuestMessageService } from '../guest-message.service';

/** The choices of "Email From Address": the given ones, then the staff and the labels that contain an address. */
export function injectSenderChoices(...first: { value: string; text: string }[]) {
  const messages = inject(GuestMessageService);
  messages.getMetadata();
  const choices = computed(() => [
    { value: '', text: 'Default' },
    ...first,
    // Labels of options are left out. They are in the list twice with the same value, which a select field can't tell apart.
    ...(messages.obj.meta.ccbccRecipients ?? [])
      .filter(({ isdeal }) => !isdeal)
      .map(({ type, value, title }) => ({ value: `${type}:${value}`, text: title })),
  ]);
  return withRows(messages.metadata, choices);
}
