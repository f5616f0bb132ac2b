/*
 * Holds the intervals at which a scheduled message can repeat, as a list to choose from and as
 * named ids.
 */
import type { MessageInterval } from '../../../src/app/message-templates/template-lists.model.ts';
import { numbered } from '../../platform/lists.ts';

/** The ids in the list `intervals`. */
export const interval = { once: 1, daily: 2, weekly: 3, monthly: 4 } as const;

/**
 * The order must agree with the numbers in `interval`.
 */
export const intervals: MessageInterval[] = numbered('refIntervalId', 'Description', [
  'Once',
  'Daily',
  'Weekly',
  'Monthly',
]);
