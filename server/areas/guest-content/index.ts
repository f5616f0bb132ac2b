import type { Area } from '../../platform/area.ts';
import { addCustomPages } from './custom-pages.ts';
import { addInformation } from './information.ts';
import { addLookups } from './lookups.ts';
import { addSampleContent } from './sample.ts';

/** What the guests' app shows and the console only keeps: information, custom pages, dining rooms and review sites. */
export const guestContentArea: Area = {
  name: 'guest content',
  setUp(server) {
    for (const add of [addInformation, addCustomPages, addLookups]) add(server);
  },
  sample: addSampleContent,
};
