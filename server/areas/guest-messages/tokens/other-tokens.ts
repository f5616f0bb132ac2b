/*
 * Supplies links to the guest app and to a map, the weather placeholders and the marks for manual
 * text, each as a token group with its menu entries. Links are made when a text is filled in, from
 * the data of that letter.
 */
import { linkToken } from '../../../../src/app/placeholders/placeholder.model.ts';
import type { Store } from '../../../platform/store.ts';
import { guestApp, tokenTable, type About, type TokenGroup } from '../render.service.ts';
import { buildingAbout } from './record-tokens.ts';

function mapLink(store: Store, about: About): string {
  const { streetAddress1, city, state } = buildingAbout(store, about)?.address ?? {};
  // Missing parts are skipped, so a building with just a city and state gives "Austin, TX". With
  // no building or address at all, the search uses the customer's name.
  const place = [streetAddress1, city, state].filter(Boolean).join(', ') || about.customer.name;
  return `https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(place)}`;
}

const conditions = {
  'Has an Email': 'guest.email',
  'Has a Phone': 'guest.MobilePhone',
  'Has a Company': 'guest.companyname',
  'Has a Room': 'room.number',
};

/** Placeholders for links and the weather, and those that only mark a place in the text. */
export function otherTokens(store: Store): TokenGroup[] {
  const links = new Map<string, (about: About) => string>([
    ['Checkin', (about) => guestApp('check-in', about)],
    ['Concierge Link', (about) => guestApp('concierge', about)],
    ['Unsubscribe Link', (about) => guestApp('unsubscribe', about)],
    ['Google Map Link', (about) => mapLink(store, about)],
  ]);
  // This server has no weather forecast.
  const unknown = () => 'no forecast available';
  return [
    {
      name: 'link',
      offers: () => [
        { title: 'Links', values: [...links.keys()].map((title) => ({ title, value: `[url]${linkToken(title)}` })) },
      ],
      // The pattern must cover the whole field. A "Quick Answer" field has ids after the closing
      // quote, so it isn't matched here and is left to the other group named "link".
      fill: (field, about) => links.get(/^"type":"([^"]+)"$/.exec(field)?.[1] ?? '')?.(about),
    },
    tokenTable('weather', { title: 'General' }, (about) => about, {
      today: ["Today's Weather", unknown],
      tomorrow: ["Tomorrow's Weather", unknown],
    }),
    {
      name: 'upgradeText',
      offers: () => [{ title: 'Manual Text', value: '[manual]' }],
      conditions: () => [
        {
          title: 'Guest',
          values: Object.entries(conditions).map(([title, token]) => ({
            title,
            value: `[if|${token}] [else] [endif]`,
          })),
        },
      ],
      // Both marks of a manual passage are known names and give a string; other names give
      // undefined.
      fill: (field) => (field === 'start' || field === 'end' ? '' : undefined),
    },
  ];
}
