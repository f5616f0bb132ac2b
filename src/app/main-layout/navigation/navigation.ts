/*
 * Builds the navigation from a plain context, without injecting anything. Functions for the single
 * sections list the candidates, then one common pass drops the entries and actions that the user
 * may not open or, if limited to one company, may not change. Sections that end up empty are
 * removed unless they are still loading. The right for an address comes from areaRights, the table
 * that guarded also uses, so a new area has to be added there first.
 */
import type { ConfigKey } from '../../core/config-keys.model';
import { may } from '../../core/session/rights.model';
import type { UserSecurityFlags } from '../../core/session/session.model';
import type { RecordView } from '../../record-views/record-view.model';
import type { BadgeCounts } from '../badges/badge-counts.model';
import { type AreaPath, areaRights } from '../guarded';

/**
 * A further link beside an entry. It is filtered by its own address, so it can be missing although
 * its entry is shown.
 */
export interface NavigationAction {
  icon: string;
  label: string;
  path: string;
}

/**
 * The path does more than link: its parts decide which right is needed, whether the entry belongs
 * to the settings, and which entry is the current one.
 */
export interface NavigationEntry {
  label: string;
  path: string;
  icon?: string;
  count?: number;
  /**
   * Whether a click on this entry closes the navigation on phones. With other entries it stays open, so that the user can look
   * around.
   */
  closesDrawer?: boolean;
  /**
   * May be an empty list after filtering, so check its length and not just whether it is there.
   */
  actions?: NavigationAction[];
}

export interface NavigationSection {
  name: string;
  /** The icon of the section. A section with an icon has its own line and can be collapsed. */
  icon?: string;
  entries: NavigationEntry[];
  /** Whether the entries are still loading. Space is reserved for them. */
  isLate?: boolean;
}

/** Everything that decides which entries the navigation has. */
export interface NavigationContext {
  security: UserSecurityFlags;
  /** The user's record views. Undefined while they are loading. */
  recordViews: RecordView[] | undefined;
  /**
   * Keeps the section of the record views although it has no entries yet.
   */
  viewsAreLate?: boolean;
  /**
   * If false, entries and actions that isSetUp recognizes are left out, whatever the user's rights
   * are.
   */
  seesWholeHouse: boolean;
  counts: BadgeCounts;
  /**
   * The customer's own words by key. If one is missing or empty, the built-in label is used.
   */
  words: Record<string, string>;
  hasBuildings: boolean;
  isOn(setting: ConfigKey): boolean;
  setting(name: ConfigKey): unknown;
}

/** Whether the user may open this address. Otherwise the entry is hidden, because the route guard would sign the user out. */
function opens(security: UserSecurityFlags, path: string): boolean {
  // Contacts lie below the records but have their own right, so they are tested first. Otherwise
  // the third part decides: '/main/task/new' splits into '', 'main', 'task' and 'new', and 'task'
  // needs 'taskManager'. The cast hides unknown areas from the compiler; for them the flag would
  // be undefined.
  const flag = path.startsWith('/main/records/contacts')
    ? 'contactManager'
    : areaRights[path.split('/')[2] as AreaPath];
  return may({ security }, flag);
}

/**
 * Addresses with '/manage' match unless they end right after '/company' or after
 * '/company/update/' and a number. So '/main/manage/company/update/7' doesn't match, but
 * '/main/manage/company/new' does. The other words match anywhere, so a new page with 'template'
 * or 'schedule' in its address is hidden from limited users too.
 */
const setUp =
  /admin|automation|alexa|ecosystem|\/manage\b(?!\/company(\/update\/\d+)?$)|template|schedule|tax-rates|financial/;

/** Whether the address belongs to the settings of the property. Users who are limited to one company can't change them. */
export const isSetUp = (url: string): boolean => setUp.test(url.split(/[?#;]/)[0]!);

const add = (label: string, path: string): NavigationAction => ({ icon: 'add_box', label, path });

/** Creates the navigation for a user. */
export function navigation(context: NavigationContext): NavigationSection[] {
  const isOffered = ({ path }: { path: string }) =>
    opens(context.security, path) && (context.seesWholeHouse || !isSetUp(path));
  // The rights checked here come on top of those by address. The rooms, for example, need 'manage'
  // for their section and 'admin' for their address below administration.
  const sections: NavigationSection[] = [
    ...(may(context, 'recordManager')
      ? [{ name: 'Record views', entries: viewEntries(context.recordViews), isLate: context.viewsAreLate }]
      : []),
    { name: 'Areas', entries: areaEntries(context) },
    {
      name: 'Invoicing',
      icon: 'receipt_long',
      entries: may(context, 'invoices') && context.isOn('INVOICES_ENABLED') ? invoicingEntries(context) : [],
    },
    { name: 'Manage', icon: 'tune', entries: may(context, 'manage') ? manageEntries(context) : [] },
    { name: 'Automation', icon: 'bolt', entries: automationEntries },
    { name: 'Administration', icon: 'settings', entries: administrationEntries(context) },
  ];
  // Sections and entries are copied, because allStays and automationEntries are constants shared
  // by all calls and must keep their full lists.
  return sections
    .map((section) => ({
      ...section,
      entries: section.entries
        .filter(isOffered)
        .map((entry) => ({ ...entry, actions: entry.actions?.filter(isOffered) })),
    }))
    .filter(({ entries, isLate }) => entries.length || isLate);
}

/** For users without a record view: a list of all stays. */
const allStays: NavigationEntry = {
  label: 'Records',
  path: '/main/records/list',
  icon: 'bed',
  closesDrawer: true,
  actions: [{ icon: 'person_add', label: 'New record', path: '/main/records/guest/new' }],
};

function viewEntries(views: RecordView[] | undefined): NavigationEntry[] {
  // Undefined means that the views are still loading. An empty list is an answer, and it leads to
  // the list of all stays below.
  if (!views) return [];
  // Number() accepts both 1 and '1'.
  const active = views.filter(({ active }) => Number(active) === 1);
  if (!active.length) return [allStays];
  // currentEntry builds the same address from the ID of a view to find the entry of a stay, so a
  // change of this pattern has to be made there too.
  return active.map(({ customerrecordviewId: id, recordViewName, alertCount }) => ({
    label: recordViewName,
    path: `/main/records/${id}/list`,
    icon: 'bed',
    count: alertCount,
    closesDrawer: true,
    actions: [{ icon: 'person_add', label: `New record in ${recordViewName}`, path: `/main/records/${id}/list/new` }],
  }));
}

/**
 * Lists all areas without regard to rights, since the common pass removes what isn't allowed. For
 * the dashboard, the setting is turned to lower case, because it becomes part of the address:
 * 'GUESTS' opens '/main/dashboard/guests'.
 */
const areaEntries = ({ counts, setting }: NavigationContext): NavigationEntry[] => [
  {
    label: 'Contact',
    path: '/main/records/contacts',
    icon: 'contacts',
    count: counts.contacts,
    closesDrawer: true,
    actions: [{ icon: 'person_add', label: 'New contact', path: '/main/records/contacts/new' }],
  },
  {
    label: 'Task',
    path: '/main/task',
    icon: 'task_alt',
    count: counts.tasks,
    closesDrawer: true,
    actions: [
      { icon: 'sticky_note_2', label: 'Task templates', path: '/main/task/template' },
      { icon: 'playlist_add', label: 'New task', path: '/main/task/new' },
    ],
  },
  { label: 'Chat', path: '/main/internal-chat', icon: 'chat_bubble', count: counts.chat, closesDrawer: true },
  {
    label: 'Feed',
    path: '/main/posts',
    icon: 'view_stream',
    count: counts.comments,
    actions: [add('New post', '/main/posts/new')],
  },
  {
    label: 'Dashboard',
    path: `/main/dashboard/${String(setting('SETTINGS_DASHBOARDTYPE') || 'rooms').toLowerCase()}`,
    icon: 'calendar_view_week',
  },
  { label: 'Voice Assistant', path: '/main/alexa', icon: 'mic' },
  { label: 'Reports', path: '/main/reports', icon: 'insert_chart' },
  {
    label: 'Company',
    path: '/main/manage/company',
    icon: 'apartment',
    actions: [add('New company', '/main/manage/company/new')],
  },
];

/**
 * Invoice Schedules lies below '/main/manage', so it needs the right 'manage' in addition to
 * 'invoices'. Users limited to one company lose the templates, schedules, tax rates and financial
 * lists, as their addresses match setUp.
 */
const invoicingEntries = ({ isOn }: NavigationContext): NavigationEntry[] => [
  { label: 'Invoices', path: '/main/invoices', actions: [add('New invoice', '/main/invoices/new')] },
  { label: 'Invoice Items', path: '/main/invoices/items' },
  {
    label: 'Invoice Item Templates',
    path: '/main/invoices/templates',
    actions: [add('New invoice item template', '/main/invoices/templates/new')],
  },
  {
    label: 'Expenses',
    path: '/main/invoices/expenses/list',
    actions: [add('New expense', '/main/invoices/expenses/new')],
  },
  {
    label: 'Expense Templates',
    path: '/main/invoices/expenses/templates',
    actions: [add('New expense template', '/main/invoices/expenses/templates/new')],
  },
  {
    label: 'Financial Schedules',
    path: '/main/invoices/schedules',
    actions: [add('New financial schedule', '/main/invoices/schedules/new')],
  },
  { label: 'Invoice Schedules', path: '/main/manage/invoice-schedule' },
  { label: 'Tax Rates', path: '/main/invoices/tax-rates' },
  {
    label: 'Credit Memos',
    path: '/main/invoices/credit-memos/list',
    actions: [add('New credit memo', '/main/invoices/credit-memos/new')],
  },
  ...(isOn('UI_SIDEBAR_FINANCIALLISTS')
    ? [
        {
          label: 'Financial Lists',
          path: '/main/invoices/financial-lists/view',
          actions: [add('New financial list', '/main/invoices/financial-lists/view/form/new')],
        },
      ]
    : []),
  { label: 'Ledger', path: '/main/invoices/ledger' },
];

/**
 * The label of the rooms is formed by adding an s, so the word 'Suite' gives 'Suites'. The two
 * settings with HIDENAV work in reverse: switching them on removes the entry. The rate grid also
 * needs buildings.
 */
const manageEntries = ({ counts, words, hasBuildings, isOn }: NavigationContext): NavigationEntry[] => [
  { label: `${words['roomAlt'] || 'Room'}s`, path: '/main/administration/rooms', count: counts.rooms },
  ...(hasBuildings ? [{ label: 'Buildings', path: '/main/administration/buildings' }] : []),
  {
    label: 'Messages',
    path: '/main/manage/messages',
    actions: [
      { icon: 'vpn_key', label: 'Keyword responses', path: '/main/manage/messages/keywords' },
      add('New message', '/main/manage/messages/new'),
    ],
  },
  {
    label: 'Surveys',
    path: '/main/manage/surveys',
    actions: [
      { icon: 'quiz', label: 'Questions', path: '/main/manage/questions' },
      add('New survey', '/main/manage/surveys/new'),
    ],
  },
  {
    label: words['offers'] || 'Offers',
    path: '/main/manage/offers',
    actions: [add('New offer', '/main/manage/offers/new')],
  },
  { label: 'Documents', path: '/main/manage/documents', actions: [add('New document', '/main/manage/documents/new')] },
  ...(hasBuildings && !isOn('SETTINGS_HIDENAV_RATEGRID') ? [{ label: 'Rate Grid', path: '/main/manage/rates' }] : []),
  {
    label: 'Rate Templates',
    path: '/main/invoices/rates-templates/list',
    actions: [add('New rate template', '/main/invoices/rates-templates/new')],
  },
  ...(isOn('SETTINGS_HIDENAV_DISCOUNTTEMPLATES')
    ? []
    : [
        {
          label: 'Discount Templates',
          path: '/main/invoices/discount-templates/list',
          actions: [add('New discount template', '/main/invoices/discount-templates/new')],
        },
      ]),
];

/**
 * Depends on nothing in the context, so one constant is enough. areaRights demands 'admin' for
 * these addresses.
 */
const automationEntries: NavigationEntry[] = [
  { label: 'Catalog', path: '/main/automation/catalog' },
  { label: 'Rules', path: '/main/automation', actions: [add('New rule', '/main/automation/rule/new')] },
  { label: 'Report', path: '/main/automation/report' },
];

const administrationEntries = ({ words }: NavigationContext): NavigationEntry[] => {
  // Pairs of a label and the last part of the address. 'guest-import' gives
  // '/main/administration/guest-import', which the notice about failed imports also opens, so the
  // two must stay equal.
  const pages: [label: string, page: string][] = [
    ['Record Views', 'record-views'],
    ['Labels', 'labels'],
    ['Users', 'users'],
    ['User Tracking', 'user-tracking'],
    ['Services', 'services'],
    ['Info', 'info'],
    ['Configuration', 'configuration'],
    ['Booking Widget Config', 'bookingwidget'],
    ['Browser Extension Config', 'extension-config'],
    ['Dining Rooms', 'dining-rooms'],
    ['External Review Sites', 'external-review-sites'],
    [words['loyaltyAlt'] || 'Loyalty', 'loyalty'],
    ['Import', 'guest-import'],
    ['Translate', 'translate'],
    ['Locations', 'locations'],
    ['Field Visibility', 'fieldvisibility'],
    ['Panel Visibility', 'panelvisibility'],
    ['Import Email', 'import-email'],
    ['Payment Method', 'paymenttype'],
  ];
  // Spreading false adds nothing, so only the info page gets an action. All these addresses
  // contain 'admin', so the whole section disappears for users limited to one company.
  return pages.map(([label, page]) => ({
    label,
    path: `/main/administration/${page}`,
    ...(page === 'info' && { actions: [add('New info item', '/main/administration/info/view/new')] }),
  }));
};
