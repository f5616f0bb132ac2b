import { join } from 'node:path';

import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import type { SampleStart } from '../../platform/area.ts';
import { groups, members, messages } from './groups.ts';

interface SampleMessage {
  from: string;
  /** The number of days before today. `at` is the time of day in UTC. */
  day: number;
  at: string;
  text: string;
  /**
   * The name of a file in the folder `files` next to this code.
   */
  file?: string;
}

interface SampleGroup {
  name: string;
  /** The members, each with the number of newest messages that they haven't read. */
  unread: Record<string, number>;
  /**
   * Oldest first, as the unread numbers are counted back from the end of this list.
   */
  messages: SampleMessage[];
}

const sampleGroups: SampleGroup[] = [
  {
    name: 'Front Desk',
    unread: { admin: 2, manager: 0, frontdesk: 0, new: 4 },
    messages: [
      {
        from: 'manager',
        day: 6,
        at: '14:05',
        text: 'New rota for the nights is in. Please check your days.',
        file: 'night-rota.csv',
      },
      { from: 'frontdesk', day: 6, at: '14:22', text: 'Fine with me. Can somebody take Saturday morning?' },
      { from: 'new', day: 6, at: '14:30', text: 'I can.' },
      {
        from: 'frontdesk',
        day: 2,
        at: '13:10',
        text: 'The group in 804 to 807 arrives three hours early. I asked housekeeping to start there.',
      },
      {
        from: 'manager',
        day: 2,
        at: '13:14',
        text: 'Good. Offer them the lounge and coffee until the rooms are ready.',
      },
      {
        from: 'frontdesk',
        day: 1,
        at: '19:41',
        text: 'Two parcels for 512 are behind the desk, too big for the lockers.',
      },
      { from: 'frontdesk', day: 1, at: '19:42', text: 'Ms. Okafor picks them up tonight.' },
    ],
  },
  {
    name: 'Housekeeping',
    unread: { admin: 0, frontdesk: 1, hana: 0 },
    messages: [
      {
        from: 'hana',
        day: 3,
        at: '12:50',
        text: '8th floor is done except 803, the guests asked for a late check-out.',
      },
      { from: 'frontdesk', day: 3, at: '12:58', text: 'Thanks, I gave them until 2 pm.' },
      { from: 'hana', day: 1, at: '15:20', text: 'We are short of king-size sheets until the delivery tomorrow.' },
    ],
  },
  {
    name: 'Maintenance',
    unread: { admin: 0, manager: 0, frontdesk: 0, milo: 0, hana: 0 },
    messages: [
      { from: 'milo', day: 4, at: '16:00', text: 'Lift B is back in service.' },
      { from: 'hana', day: 1, at: '17:35', text: 'The tap in 611 drips again.' },
      { from: 'milo', day: 1, at: '17:48', text: 'I have the part. On my way.' },
    ],
  },
  {
    name: 'Everybody',
    unread: { admin: 0, manager: 0, frontdesk: 0, new: 0, hana: 1, milo: 1 },
    messages: [
      {
        from: 'admin',
        day: 5,
        at: '15:00',
        text: 'The poster for Friday. Please put one in each lift.',
        file: 'rooftop-supper.png',
      },
      { from: 'milo', day: 5, at: '15:12', text: 'Done in A and B.' },
      { from: 'admin', day: 1, at: '21:30', text: 'Thank you all for today, 41 arrivals and not one complaint!' },
    ],
  },
];

export function addSampleGroups(server: Server, { today }: SampleStart): void {
  const { store, files } = server;
  // A name without a user gives undefined here in spite of the `!`, and the code then fails when
  // it reads a property of it.
  const sampleUser = (name: string) => users(store).by('username', `${name}@demo.test`)[0]!;
  for (const { name, unread, messages: said } of sampleGroups) {
    const { customerId } = sampleUser('admin');
    const groupId = groups(store).insert({ customerId, name }).id;
    const ids = said.map(({ from, day, at, text, file }) => {
      const [hours, minutes] = at.split(':').map(Number);
      // The days are taken off as hours. For day 6 at 14:05 this is (14 - 144) * 60 + 5 = -7795
      // minutes from `today`, which must therefore be midnight in UTC for `at` to be right.
      const sentAt = new Date(today.getTime() + ((hours! - day * 24) * 60 + minutes!) * 60_000).toISOString();
      const source = file && join(import.meta.dirname, 'files', file);
      const attachment = source ? files.addSample(source, file, customerId, true).fileName : null;
      return messages(store).insert({ groupId, userId: sampleUser(from).id, text, attachment, sentAt }).id;
    });
    // "Front Desk" has 7 messages and `new` has 4 unread, so the mark is at index 7 - 1 - 4 = 2,
    // the third message. If all messages are unread, the index is -1, and the mark becomes null.
    for (const [member, count] of Object.entries(unread)) {
      members(store).insert({
        groupId,
        userId: sampleUser(member).id,
        lastReadId: ids[ids.length - 1 - count] ?? null,
      });
    }
  }
}
