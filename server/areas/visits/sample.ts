/*
 * Fills the store with a few sign-ins, so that the log has something to show. Each entry of
 * `mornings` becomes one session, and each of its pages one visit, timed relative to the day on
 * which the samples are made.
 */
import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import type { SampleStart } from '../../platform/area.ts';
import { visits } from './visits.service.ts';

/**
 * The minute counts from the sign-in, not from the full hour of the clock.
 */
type Page = [minute: number, url: string, submodule: string | null, action: string | null, recordId: string | null];

/** The pages that users open on a typical morning. Sample sign-ins have negative ids, so that they never equal a real one. */
const mornings: [username: string, day: number, hour: number, pages: Page[]][] = [
  [
    'frontdesk@demo.test',
    -2,
    12,
    [
      [0, '/main/records/1/list', null, 'list', '1'],
      [4, '/main/records/guest/12', 'guest', null, '12'],
      [9, '/main/internal-chat', null, null, null],
    ],
  ],
  [
    'manager@demo.test',
    -1,
    13,
    [
      [0, '/main/records/1/list', null, 'list', '1'],
      [2, '/main/dashboard/rooms', 'rooms', null, null],
      [16, '/main/reports', null, null, null],
      [31, '/main/invoices', null, null, null],
    ],
  ],
  [
    'frontdesk@demo.test',
    -1,
    12,
    [
      [0, '/main/records/2/list', null, 'list', '2'],
      [7, '/main/records/guest/31', 'guest', null, '31'],
    ],
  ],
];

export function addSampleVisits({ store }: Server, { today }: SampleStart): void {
  mornings.forEach(([username, day, hour, pages], index) => {
    // The account must be stored before this runs, or reading its `customerId` fails.
    const user = users(store).by('username', username)[0]!;
    // Day -2 and hour 12 give -48 + 12 = -36 hours from `today`.
    const signedInAt = today.getTime() + (day * 24 + hour) * 3_600_000;
    for (const [minute, url, submodule, action, recordId] of pages) {
      // The first entry gets session -1, the second -2. The module is the third part of the split
      // path, after an empty one and "main": "/main/records/1/list" gives "records".
      visits(store).insert({
        customerId: user.customerId,
        userId: user.id,
        sessionId: -1 - index,
        signedInAt,
        url,
        module: url.split('/')[2]!,
        submodule,
        action,
        recordId,
        accessedOn: new Date(signedInAt + minute * 60_000).toISOString(),
      });
    }
  });
}
