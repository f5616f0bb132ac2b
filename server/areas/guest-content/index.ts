import type { Area } from '../../platform/area.ts';
import { addCustomPages } from './custom-pages.ts';
import { addInformation } from './information.ts';
import { addLookups } from './lookups.ts';
import { addSampleContent } from './sample.ts';

/** Content for the guests' app: information, custom pages, dining rooms and review sites. The console only edits it. */
export const guestContentArea: Area = {
  name: 'guest content',
  setUp(server) {
    for (const add of [addInformation, addCustomPages, addLookups]) add(server);
  },
  sample: addSampleContent,
};
