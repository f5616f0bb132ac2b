/*
 * Checks which entries result from given rights, settings and record views, and which entry an
 * address belongs to. The helper entries calls navigation with a plain context and returns the
 * entries by label, so the cases that use it need no injector. The waiting for late data is
 * decided in injectNavigation, so that case runs it with stubbed services and fake timers.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, of } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/session/login.service';
import { rights } from '../../core/session/rights.model';
import { TranslationService } from '../../core/translation.service';
import type { RecordView } from '../../record-views/record-view.model';
import { noCounts } from '../badges/badge-counts.model';
import { LabelChanges } from '../../labels/label-changes';
import { RecordViewService } from '../../record-views/record-view.service';
import { BadgeCountService } from '../badges/badge-count.service';
import { currentEntry } from './current-entry';
import { navigation, type NavigationContext } from './navigation';
import { injectNavigation } from './navigation-state';

const view = (customerrecordviewId: number, recordViewName: string, active = 1) =>
  ({ customerrecordviewId, recordViewName, active, alertCount: 3 }) as RecordView;

/**
 * Fills in a user without rights who sees the whole house and has one active and one inactive
 * view. Whatever the caller gives replaces these defaults, and settings feeds both setting and
 * isOn.
 */
function entries(context: Partial<NavigationContext> & { settings?: Record<string, unknown> }) {
  const { settings = {}, ...given } = context;
  const sections = navigation({
    security: {},
    recordViews: [view(4, 'Arrivals'), view(9, 'Old', 0)],
    seesWholeHouse: true,
    counts: noCounts,
    words: {},
    hasBuildings: false,
    setting: (name) => settings[name],
    isOn: (name) => settings[name] === 1,
    ...given,
  });
  // Entries with the same label would overwrite each other here, so the labels have to be unique
  // across the sections.
  return Object.fromEntries(sections.flatMap((section) => section.entries.map((entry) => [entry.label, entry])));
}

it('lists the active record views with their counts', () => {
  const found = entries({ security: { recordManager: 1 } });
  expect(found['Arrivals']).toMatchObject({ path: '/main/records/4/list', count: 3 });
  // The view 'Old' is inactive, and 'Records' is only the fallback for users without an active
  // view, as the next line shows.
  expect(['Old', 'Records'].filter((label) => label in found)).toEqual([]);
  expect(entries({ security: { recordManager: 1 }, recordViews: [] })).toHaveProperty('Records');
});

it('reserves space for record views that load late, so that no entry moves', () => {
  vi.useFakeTimers();
  // recordViews is a plain array, so it takes the change of the signal answered to have the
  // sections computed again.
  const views = { answered: signal(false), recordViews: [] as RecordView[], seesWholeHouse: true };
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL: () => NEVER } },
      { provide: ConfigService, useValue: { get: vi.fn(), check: vi.fn(), isOn: vi.fn(), settingUpdate: NEVER } },
      { provide: LoginService, useValue: { user: { security: { recordManager: 1, chat: 1 } } } },
      { provide: TranslationService, useValue: { translationItems: of([]) } },
      { provide: LabelChanges, useValue: NEVER },
      { provide: RecordViewService, useValue: views },
      { provide: BadgeCountService, useValue: { badgeCounts: noCounts } },
    ],
  });
  const sections = TestBed.runInInjectionContext(injectNavigation);
  // The limit is 2000 ms. After 1900 ms there is no navigation yet, and after 2100 ms it appears
  // although the settings and buildings never arrive.
  vi.advanceTimersByTime(1900);
  expect(sections()).toBeUndefined();
  vi.advanceTimersByTime(200);
  expect(sections()).toMatchObject([{ isLate: true, entries: [] }, { name: 'Areas' }]);
  views.recordViews = [view(4, 'Arrivals')];
  views.answered.set(true);
  // The timer fires once, so isLate keeps its value after the views have arrived. They fill the
  // section that was already there.
  expect(sections()).toMatchObject([{ isLate: true, entries: [{ label: 'Arrivals' }] }, { name: 'Areas' }]);
  vi.useRealTimers();
});

it.each([
  ['the right without the setting', { invoices: 1 }, {}, false],
  ['the setting without the right', { manage: 1 }, { INVOICES_ENABLED: 1 }, false],
  ['both', { invoices: 1 }, { INVOICES_ENABLED: 1 }, true],
])('the entry "Invoices" needs the right and the setting (%s)', (_case, security, settings, shown) => {
  expect('Invoices' in entries({ security, settings })).toBe(shown);
});

it('leaves out entries that the user has no right to open', () => {
  const some = ['Messages', 'Apartments', 'Buildings', 'Rate Templates', 'Users'];
  const shownWith = (security: NavigationContext['security']) => {
    // The word 'Apartment' yields the label 'Apartments', and 'Buildings' is only listed if there
    // are buildings.
    const found = entries({ security, hasBuildings: true, words: { roomAlt: 'Apartment' } });
    return some.filter((label) => label in found);
  };
  // The section "Manage" also links to rooms and buildings below administration and to rate
  // templates below invoices. Their addresses need the rights 'admin' and 'invoices', so of these
  // five labels, 'manage' alone leaves 'Messages'.
  expect(shownWith({ manage: 1 })).toEqual(['Messages']);
  expect(shownWith({ manage: 1, admin: 1, invoices: 1 })).toEqual(some);
});

it('hides the settings of the property from users who are limited to one company, whatever their rights are', () => {
  // Every right is granted, so whatever is missing below is due to seesWholeHouse.
  const context = {
    security: Object.fromEntries(Object.keys(rights).map((right) => [right, 1])),
    hasBuildings: true,
    settings: { INVOICES_ENABLED: 1, UI_SIDEBAR_FINANCIALLISTS: 1 },
  };
  const limited = entries({ ...context, seesWholeHouse: false });
  expect(Object.keys(limited)).toEqual(
    expect.arrayContaining(['Arrivals', 'Contact', 'Task', 'Company', 'Invoices', 'Expenses', 'Ledger']),
  );
  expect(Object.keys(entries(context)).filter((label) => !(label in limited))).toEqual(
    expect.arrayContaining([
      ...['Voice Assistant', 'Messages', 'Rate Grid', 'Rate Templates', 'Rules', 'Users', 'Rooms'],
      ...['Invoice Item Templates', 'Financial Schedules', 'Invoice Schedules', 'Tax Rates', 'Financial Lists'],
    ]),
  );
  // Actions are filtered like entries. 'Task templates' and 'New company' count as settings of the
  // property, so one action is left of the three.
  expect([...limited['Task']!.actions!, ...limited['Company']!.actions!]).toMatchObject([{ label: 'New task' }]);
});

it.each([
  [undefined, 'rooms'],
  ['', 'rooms'],
  ['GUESTS', 'guests'],
])('with the setting "%s", the dashboard opens the view "%s"', (SETTINGS_DASHBOARDTYPE, type) => {
  const found = entries({ security: { dashboard: 1 }, settings: { SETTINGS_DASHBOARDTYPE } });
  expect(found['Dashboard']!.path).toBe(`/main/dashboard/${type}`);
});

// The address '/main/invoices/expenses/12' shares four parts with Expenses and with Expense
// Templates, and the entry listed first wins. '/main/manage/questions/2' belongs to Surveys
// through one of its actions.
it.each([
  ['/main/records/4/list/new', 'Arrivals'],
  ['/main/records/resident/17', 'Arrivals'],
  ['/main/records/contact/17', 'Contact'],
  ['/main/records/contacts/new', 'Contact'],
  ['/main/invoices/12', 'Invoices'],
  ['/main/invoices/expenses/12', 'Expenses'],
  ['/main/invoices/expenses/templates/3', 'Expense Templates'],
  ['/main/manage/questions/2', 'Surveys'],
  ['/main/administration/room/12', 'Rooms'],
  ['/main/records/list', undefined],
])('the address %s belongs to the entry "%s"', (path, label) => {
  const security = { recordManager: 1, contactManager: 1, invoices: 1, manage: 1, admin: 1 } as const;
  const all = Object.values(entries({ security, settings: { INVOICES_ENABLED: 1 } }));
  // The 4 is the view whose list was shown last, so the stay '/main/records/resident/17' is
  // treated as '/main/records/4/list', the address of Arrivals.
  expect(currentEntry(all, path, 4)?.label).toBe(label);
});
