/*
 * Fills an empty store with short chats for some stays. Each chosen stay gets two or three lines
 * with times in the past, alternating between guest and desk. The stay's alert decides the length,
 * so stays must already have their alerts when this runs.
 */
import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { randomNumbers } from '../core/sample/sample-values.service.ts';
import { staysWithStory } from '../journey/sample-stays.service.ts';
import { stays } from '../records/records.service.ts';
import { guestMessages, sendToGuest } from './guest-chat.service.ts';

/** Sample chats. The guest writes first, and then the front desk and the guest take turns. */
const chats = [
  ['Hi! Is the gym open tonight?', 'Good evening! Yes, until 11.', 'Great, thanks'],
  [
    'The heating in the bedroom does not get warm',
    'Sorry to hear that. Somebody comes up within the hour.',
    'It works now, thank you!',
  ],
  [
    'Can I leave my bike somewhere safe?',
    'There is a bike room next to the garage. Your key opens it.',
    'Perfect. And is there a pump?',
  ],
  ['What is the wifi password?', 'It is on the card beside the phone. Shall we send it to you?', 'Found it :)'],
];

const beforeArrival = ['Can I check in late in the evening?', 'Of course. The desk is open all night.', 'Thank you'];

const hour = 3_600_000;

/** Adds a chat to some stays. If the guest wrote last, it is unread, and a tester can reply as the guest in the outbox. */
export function addSampleChats(server: Server): void {
  const { store } = server;
  // Existing messages, from whatever stay, mean that no samples are added, so a second run changes
  // nothing.
  if (guestMessages(store).size) return;
  const random = randomNumbers(13);
  const told = new Set(staysWithStory(store));
  for (const stay of stays(store).all()) {
    const hasArrived = Date.parse(stay.arrival) < Date.now();
    const wrote = (random.chance(12) && hasArrived) || told.has(stay);
    if (!wrote && !stay.chatAlert) continue;
    // The third user of the customer acts as the desk, or the first if there are fewer than three.
    // A customer needs at least one user here.
    const [first, , desk = first!] = users(store).by('customerId', stay.customerId);
    // Three lines end with the guest and fit an alert. Two lines end with the desk's answer.
    const lines = (hasArrived ? random.pick(chats) : beforeArrival).slice(0, stay.chatAlert ? 3 : 2);
    // Counts back from now, or from 14 hours after departure if that is earlier. The lines follow
    // at 0, 24 and 48 minutes, so a start at least 3 hours back keeps them all in the past.
    const began = Math.min(Date.parse(stay.departure) + 14 * hour, Date.now()) - random.between(3, 20) * hour;
    // Inserting directly avoids the alerts and automatic replies that guestWrites would cause. The
    // second message, the desk's answer, is kept for the outbox.
    const [, answer] = lines.map((text, index) =>
      guestMessages(store).insert({
        stayId: stay.id,
        fromGuest: index % 2 === 0,
        userId: index % 2 ? desk.id : null,
        text,
        attachment: null,
        sentAt: new Date(began + index * hour * 0.4).toISOString(),
      }),
    );
    if (stay.chatAlert) sendToGuest(server, stay, answer!);
  }
}
