import type { MessageInterval } from '../../../src/app/message-templates/template-lists.model.ts';
import { numbered } from '../../platform/lists.ts';

export const intervals: MessageInterval[] = numbered('refIntervalId', 'Description', [
  'Once',
  'Daily',
  'Weekly',
  'Monthly',
]);
