/*
 * Keeps each customer's settings for the guests' app and its navigation groups. A customer who has
 * saved nothing has no record: `guestAppOf` then answers with the defaults, and the first call of
 * `changeGuestApp` creates the record from them. Reading therefore never writes to the store.
 */
import type { WebConciergeConfig } from '../../../src/app/administration/configuration/configuration.model.ts';
import { type Asker, Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';

/**
 * The order here is the order of an untouched navigation, and each title is its first `iconLabel`.
 * Stored entries refer to a page by its `key`.
 */
export const navPages = [
  { key: 'NAV.HOME', title: 'Home', description: "The guest's start page." },
  { key: 'NAV.CHAT', title: 'Chat', description: 'The chat with your staff.' },
  { key: 'NAV.REQUESTS', title: 'Requests', description: 'Services that guests can order.' },
  { key: 'NAV.DINING', title: 'Dining', description: 'Your dining rooms and menus.' },
  { key: 'NAV.INFO', title: 'Information', description: 'Your information pages.' },
  { key: 'NAV.NEWS', title: 'News', description: 'News of the sources that you choose below.' },
  { key: 'NAV.OFFERS', title: 'Offers', description: 'Your offers for guests.' },
  { key: 'NAV.FEEDBACK', title: 'Feedback', description: 'Guests rate their stay here.' },
];

export interface NavEntry {
  key: string;
  active: boolean;
  iconLabel: string;
  iconPath: string | null;
  /**
   * Null means that the entry is in no group.
   */
  navGroupId: number | null;
}

/** The customer's settings for the guests' app. */
interface GuestApp extends Stored {
  customerId: number;
  /** The entries of its navigation, in order. */
  nav: NavEntry[];
  newsSourceIds: number[];
  style: WebConciergeConfig | null;
  customerCode: string;
}

export const guestApps = (store: Store) => store.collection<GuestApp>('guestApps');
export const ownGuestApps = new Owned('style', guestApps);
holdsPlaceholders(guestApps, () => "the style of the guests' app");

export const navGroups = (store: Store) =>
  store.collection<Stored & { customerId: number; navGroupTitle: string }>('navGroups');
export const ownNavGroups = new Owned('navigation group', navGroups);

/**
 * Spreading this object copies only its top level, so customers without a record share these
 * arrays. Replace them instead of changing them in place.
 */
export const untouchedApp: Omit<GuestApp, 'id' | 'customerId'> = {
  nav: navPages.map(({ key, title }) => ({ key, active: true, iconLabel: title, iconPath: null, navGroupId: null })),
  newsSourceIds: [],
  style: null,
  customerCode: '',
};

/**
 * The undefined `id` marks settings that aren't stored yet.
 */
export const guestAppOf = (asker: Asker) => ownGuestApps.list(asker)[0] ?? { ...untouchedApp, id: undefined };

/**
 * An update touches only the given fields. An insert needs a whole record, so saving just a
 * customer code for the first time also stores the eight default entries and a null style.
 */
export function changeGuestApp(asker: Asker, changes: Partial<typeof untouchedApp>) {
  const { id } = guestAppOf(asker);
  if (id) guestApps(asker.store).update(id, changes);
  else guestApps(asker.store).insert({ ...untouchedApp, ...changes, customerId: asker.user.customerId });
  return { status: 'saved' };
}
