/*
 * Defines the filter buttons of the journey and decides whether an entry passes the chosen ones.
 * Open state, kind and recipient are checked in turn, and an entry must pass each check that
 * applies.
 */
import { entryKinds, isOpen } from '../../../journey-item/journey-entry';
import type { JourneyEntry } from '../../../records/open-record.model';

/**
 * insteadOf names the toggle with the opposite meaning. The filter below doesn't read it.
 */
export const journeyToggles: { value: string; text: string; icon: string; insteadOf?: string }[] = [
  { value: 'alerts', text: 'Alerts', icon: 'notifications' },
  { value: 'message', text: 'Messages', icon: 'mail' },
  { value: 'toGuest', text: 'To Guest', icon: 'person', insteadOf: 'notToGuest' },
  { value: 'notToGuest', text: 'Not to Guest', icon: 'person_off', insteadOf: 'toGuest' },
  { value: 'order', text: 'Orders', icon: 'shopping_cart' },
  { value: 'group', text: 'Feedback', icon: 'reviews' },
  { value: 'log', text: 'Notes', icon: 'sticky_note_2' },
  { value: 'chat', text: 'Chat', icon: 'chat_bubble' },
];

export function filterJourney(entry: JourneyEntry, chosen: readonly string[]): boolean {
  if (chosen.includes('alerts') && !isOpen(entry)) return false;
  // Without a chosen kind, all kinds pass, so "alerts" alone keeps every open entry.
  if (!chosen.some((value) => value in entryKinds)) return true;
  if (!chosen.includes(entry.type)) return false;
  if (entry.type !== 'message') return true;
  // Only messages get this far. If both recipient filters are chosen, "toGuest" wins.
  if (chosen.includes('toGuest')) return Boolean(entry.toGuest);
  return !chosen.includes('notToGuest') || !entry.toGuest;
}
