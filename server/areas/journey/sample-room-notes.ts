/*
 * Fills the journeys of some sample rooms with notes, dated back from the start day so that they
 * look recent.
 */
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { addToJourney } from './journey.service.ts';

const notes: [room: string, daysAgo: number, subject: string, message: string][] = [
  ['L101', 64, 'Repainted', 'Walls and ceiling. The rest of the paint is in the basement store.'],
  ['L101', 9, 'New mattress', 'Queen size, with five years of warranty.'],
  ['L102', 21, 'Balcony door', 'It sticks in wet weather: lift it a little while closing.'],
  ['B102', 5, 'Inspected with the owner', 'No damage. The next inspection is in six months.'],
];

export function addSampleRoomNotes(server: Server, { today }: SampleStart): void {
  for (const [number, daysAgo, subject, message] of notes) {
    // Goes back to 15:00 of that day if `today` is midnight: for 9 days, 9 * 24 - 15 = 201 hours.
    const timestamp = new Date(today.getTime() - (daysAgo * 24 - 15) * 3_600_000).toISOString();
    const details = { subject, message, displayname: 'Ada Lindqvist' };
    // A number in `notes` without a sample room makes this line throw.
    const { id } = rooms(server.store).by('LocationNumber', number)[0]!;
    addToJourney(server, 'room', id, { customerId: 1, type: 'log', timestamp, details });
  }
}
