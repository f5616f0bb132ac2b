/*
 * Resolves the word when the signal is read, using `otherwise` if the `roomAlt` text is missing or
 * empty.
 */
import { computed, inject, type Signal } from '@angular/core';

import { TranslationService } from '../core/translation.service';

/** What the customer calls a room. */
export function injectRoomWord(otherwise = 'Room'): Signal<string> {
  const words = inject(TranslationService);
  return computed(() => words.items['roomAlt'] || otherwise);
}
