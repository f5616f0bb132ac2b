import type { MessageInterval } from '../../../src/app/message-templates/template-lists.model.ts';

export const intervals: MessageInterval[] = ['Once', 'Daily', 'Weekly', 'Monthly'].map((Description, index) => ({
  refIntervalId: index + 1,
  Description,
}));
