/*
 * Offers the link types of a task template as a signal, so the text for guests follows the current
 * words.
 */
import { computed } from '@angular/core';

import { TaskTemplateLinkType } from '../task-template.model';
import { injectWords } from '../task-texts';

export function injectLinkTypes() {
  const words = injectWords();
  return computed(() => [
    { value: TaskTemplateLinkType.guest, text: words().guest },
    { value: TaskTemplateLinkType.room, text: 'Room' },
    { value: TaskTemplateLinkType.reminder, text: 'Reminder' },
  ]);
}
