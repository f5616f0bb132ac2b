/*
 * Inserts a ready-made guest app for customer 1, with menu groups, news sources, a code and a
 * style. The two groups go in first because the menu entries need their ids. The display settings
 * are stored as JSON texts, the form that saveStyle parses and merges.
 */
import type { Server } from '../../platform/server.ts';
import { guestApps, navGroups, untouchedApp } from './guest-app.ts';

export function addSampleGuestApp({ store }: Server): void {
  const [stay, around] = ['Your Stay', 'Around You'].map(
    (navGroupTitle) => navGroups(store).insert({ customerId: 1, navGroupTitle }).id,
  );
  // Goes by place in the untouched menu: entries 0 to 2 join the first group, 3 to 5 the second,
  // and later ones get null.
  const groups = [stay, stay, stay, around, around, around];
  guestApps(store).insert({
    customerId: 1,
    nav: untouchedApp.nav.map((entry, place) => ({ ...entry, navGroupId: groups[place] ?? null })),
    newsSourceIds: [1, 2, 6],
    customerCode: 'HARBOUR-2041',
    style: {
      homeDisplay: JSON.stringify({ requests: true, feed: true, weather: true, rating: false }),
      checkInDisplay: JSON.stringify({ requests: true, feed: false, weather: true }),
      feedbackDisplay: JSON.stringify({ feed: false }),
      customHomeHeading: 'Welcome to Harbour Residences',
      bodyBackground: '#f4f6f8',
      sectionBackground: '#ffffff',
      sectionColor: '#1d2733',
      headingBackground: '#16405f',
      headingColor: '#ffffff',
      titleColor: '#16405f',
      navBackground: '#0f2c42',
      navColor: '#ffffff',
      buttonColor: '#c9803a',
      foodBackground: '#fbf4ea',
      foodColor: '#4a3520',
      headingFont: 'Lora',
      titleFont: 'Lora',
      navFont: 'Inter',
    },
  });
}
