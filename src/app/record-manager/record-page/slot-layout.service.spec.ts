import { TestBed } from '@angular/core/testing';
import { Preferences } from '@capacitor/preferences';
import { BehaviorSubject, of, Subject } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import type { PanelRule } from '../../labels/visibility/visibility.model';
import { type RecordData, recordKey } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { type SlotName, SlotLayoutService } from './slot-layout.service';

const all = { recordJourney: 1, updateRecord: 1, recordTasks: 1, recordDeals: 1, recordChat: 1, invoices: 1 };
/**
 * The instance type 1 is what the rules in the table are matched against. The first key also
 * matters, because setUp takes data without it for a contact.
 */
const stay = { customerGuestInstanceId: 42, guestinstancetypeId: 1 };
/**
 * Has to equal the key that the service uses, which it doesn't export. With another key, the wait
 * in setUp would never find a layout.
 */
const layoutKey = 'journeySlotLayout123';

/**
 * Whatever a case leaves out falls back to the defaults in setUp: all rights, a stay and no rules.
 * The settings then stay undefined, which hides the background panel.
 */
interface Case {
  security?: Partial<typeof all>;
  data?: object;
  rules?: PanelRule[];
  config?: Record<string, { value: unknown }>;
}

async function setUp({ security = all, data = stay, rules = [], config }: Case = {}, stored?: object) {
  // Has to be finished before the service reads its layout below.
  if (stored) await Preferences.set({ key: layoutKey, value: JSON.stringify(stored) });
  // A BehaviorSubject emits on subscription, so the service has the settings as soon as it is
  // created.
  const settingUpdate = new BehaviorSubject(config);
  const isStay = 'customerGuestInstanceId' in data;
  const openRecord = {
    record: () => recordKey(isStay ? 'stay' : 'contact', 42),
    activeRecord: { data: data as RecordData },
  };
  const login = {
    user: { security },
    may: (right: keyof typeof all) => security[right] === 1,
    sessionEnded: new Subject<void>(),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL: () => of(rules) } },
      { provide: ConfigService, useValue: { settingUpdate } },
      { provide: LoginService, useValue: login },
      { provide: OpenRecordService, useValue: openRecord },
    ],
  });
  const service = TestBed.inject(SlotLayoutService);
  // Reads the layout at the time of the call, so a test can call it again after a swap. Hidden
  // panels sit behind the enabled slots: with five enabled, slot1 to slot5 are read and the rest
  // is left out.
  const shown = () => {
    const side = Array.from(
      { length: service.enabledSlots },
      (_, index) => service.slotLayout[`slot${index + 1}` as SlotName].type,
    );
    return [service.slotLayout.primary.type, ...side].join(' ');
  };
  await service.getSLotLayout();
  // The service doesn't wait for its own write of the default layout. This waits until a complete
  // layout, recognized by its last side slot, is in storage, so tests can read it back.
  await vi.waitFor(async () => expect((await Preferences.get({ key: layoutKey })).value).toContain('slot7'));
  return { service, shown, settingUpdate };
}

beforeEach(() => Preferences.clear());

const rule = (guestpanelsname: string, guestinstancetypeId: string) => ({ guestpanelsname, guestinstancetypeId });

// Without the right to the journey, the details move up from slot1 to the primary place, so they
// lead the string. A rule "Deals" for type 2 hides the options of this stay of type 1, while "1,2"
// keeps them.
it.each<[string, Case, string]>([
  ['a stay', {}, 'journey details tasks options payments expenses documents'],
  ['a contact', { data: { guestMasterId: 42 } }, 'journey details tasks payments expenses documents'],
  [
    'a user without options',
    { security: { ...all, recordDeals: 0 } },
    'journey details tasks payments expenses documents',
  ],
  [
    'a user without the journey',
    { security: { ...all, recordJourney: 0 } },
    'details tasks options payments expenses documents',
  ],
  [
    'a customer with background checks',
    { config: { SETTINGS_AIG_TOKEN: { value: 'x' } } },
    'journey details tasks options payments background expenses documents',
  ],
  [
    'a stay that the rules of two panels exclude',
    { rules: [rule('Deals', '2'), rule('Payment', '2,3')] },
    'journey details tasks expenses documents',
  ],
  [
    'a stay that the rules of a panel include',
    { rules: [rule('Deals', '1,2')] },
    'journey details tasks options payments expenses documents',
  ],
])('shows the right panels for %s', async (_case, given, expected) => {
  const { shown } = await setUp(given);
  expect(shown()).toBe(expected);
});

// For a contact the options are hidden, so the visible slot3 holds the payments, stored in slot4.
// Swapping with slot2 therefore exchanges the stored slots 4 and 2, and the options stay in slot3.
// A stay opened later with this layout shows them there again, between payments and tasks.
it("keeps the positions of panels that the open record doesn't show", async () => {
  const { service, shown } = await setUp({ data: { guestMasterId: 42 } });
  service.swap('slot3', 'slot2');
  expect(shown()).toBe('journey details payments tasks expenses documents');
  service.swap('slot1', 'primary');
  service.toggle('slot2');

  const stored = JSON.parse((await Preferences.get({ key: layoutKey })).value!);
  TestBed.resetTestingModule();
  const again = await setUp({}, stored);
  await vi.waitFor(() => expect(again.shown()).toBe('details journey payments options tasks expenses documents'));
  expect([1, 2, 3].map((number) => again.service.slotLayout[`slot${number}` as SlotName].state)).toEqual([
    true,
    true,
    false,
  ]);
});

// One missing slot discards the whole stored layout, so the tasks don't become the primary panel
// here.
it('uses the default layout if the stored one lacks a slot', async () => {
  const { shown } = await setUp({}, { primary: { type: 'tasks', state: true } });
  expect(shown()).toBe('journey details tasks options payments expenses documents');
});
