/*
 * Fills the store with two sample customers, their departments and their users. The order matters:
 * departments need the id of their customer, and users need the ids of both. Small helpers supply
 * the defaults, so that each user's entry names only what sets that user apart. The sample
 * password from the start options goes to each user added here.
 */
import { join } from 'node:path';

import { customers, users, type User } from '../../platform/accounts.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import type { Draft } from '../../platform/store.ts';
import { allRights } from '../core/lists.service.ts';
import { blankUser, departments } from './staff.service.ts';

/** The time zone of the sample property. */
export const sampleZone = 'America/New_York';

/** The sample users that are printed at the start. All have the same password. */
export const sampleUsers = [
  { username: 'admin@demo.test', note: 'everything, and operator of the service' },
  { username: 'manager@demo.test', note: 'everything but administration' },
  { username: 'frontdesk@demo.test', note: 'records, chat, payments and the dashboard' },
  { username: 'hana@demo.test', note: 'a housekeeper, with a phone in her hand' },
  { username: 'contacts@demo.test', note: 'contacts only' },
  { username: 'travel@northwind.test', note: "one company's stays only" },
  { username: 'new@demo.test', note: 'two-factor sign-in not set up yet' },
  { username: 'admin@other.test', note: 'another customer' },
  { username: 'admin@suites.test', note: 'the sister company, which gets posts and shares rooms' },
];

export function addSampleCustomers(server: Server, { password }: SampleStart): void {
  const { store } = server;
  // Resolved from the folder of this module, so the logos are found whatever the working directory
  // is.
  const logos = join(import.meta.dirname, 'logos');

  // Inserted before the other customer, because other code counts on the number: addSampleStaff
  // puts its users into customer 1 and department 1.
  const harbour = customers(store).insert({
    name: 'Harbour Residences',
    logo: server.files.addSample(join(logos, 'harbour.png'), 'harbour-residences.png', 1).fileName,
    timeZone: sampleZone,
    subscriptionType: 1,
    masterCustomerId: null,
    config: {
      INVOICES_ENABLED: 1,
      PAYMENT_GATEWAY: 1,
      STRIPE_ENABLED: 1,
      QB_ACCESS: 1,
      UI_SIDEBAR_FINANCIALLISTS: 1,
      SETTINGS_GUESTCHAT: 1,
      SETTINGS_DASHBOARDTYPE: 'ROOMS',
      SETTINGS_CONTACTREFRESHINTERVAL: 60,
      SETTINGS_SHOWCOMPANYNAME: 1,
      SETTINGS_REPORT_ENABLENEWREPORTVERSION: 1,
      SETTINGS_AIG_TOKEN: 'sample-agency',
      SETTINGS_ROOMUPGRADE_PROCESS: 'Detailed',
      SETTINGS_ROOMUPGRADE_REMINDER: '09:00',
      DEAL_EXPIRATION_DAYS: 14,
      SETTINGS_TASK_REPAIRS: 'Maintenance',
      SETTINGS_TASK_DUETIME: '17:00',
      SETTINGS_STANDARDCHECKOUTTIME: '11:00',
      SETTINGS_CHAT_OFFLINEMESSAGE: 1,
      UI_GUESTJOURNEY_SHOWMESSAGES: 1,
      UI_GUESTMANAGER_ACTION: 1,
      SETTINGS_SHOWHIDE_ADDSUBTENANT: 1,
      UI_GUESTMANAGER_ADDRESS: 1,
      UI_GUESTMANAGER_CHECKOUT: 1,
      UI_GUESTMANAGER_CHILDGUESTNAME: 1,
      UI_GUESTMANAGER_CONFIRMATION: 1,
      UI_GUESTMANAGER_DATEOFBIRTH: 1,
      UI_GUESTMANAGER_EMAIL: 1,
      UI_GUESTMANAGER_GUESTLINK: 1,
      UI_GUESTMANAGER_LOYALTY: 1,
      UI_GUESTMANAGER_PHONE: 1,
      UI_GUESTMANAGER_PHONE2: 1,
      UI_GUESTMANAGER_RATECODE: 1,
      UI_GUESTMANAGER_RATING: 1,
      UI_GUESTMANAGER_ROOMNUM: 1,
      UI_GUESTMANAGER_ROOMTYPE: 1,
      UI_GUESTMANAGER_UNBRANDEDCONCIERGE: 1,
      WIDGET_SHOWAVAILABLEFOR: 1,
      'SETTINGS.GROUPEMAIL': 'team@demo.test',
      'PASSWORD.COMPLEXITY': 2,
      'PASSWORD.LENGTH': 8,
      'CONCIERGE.WELCOME': '<p><strong>Welcome home.</strong> Ask us for anything, day or night.</p>',
      CHAT_AUTO_ACTIVE: 0,
      CHAT_AUTO_MESSAGE: 'Thank you for your message. We are back at 8 and will answer then.',
    },
    words: {},
  });
  // A contrast to the first customer: invoices and guest chat are off, fewer fields are switched
  // on, and the words rename guests, rooms, arrival and departure. With it one can check that
  // customers stay separate and that the settings are respected.
  const alpine = customers(store).insert({
    name: 'Alpine Student Living',
    logo: server.files.addSample(join(logos, 'alpine.png'), 'alpine-student-living.png', 2).fileName,
    timeZone: 'Europe/Zurich',
    subscriptionType: 1,
    masterCustomerId: null,
    config: {
      INVOICES_ENABLED: 0,
      SETTINGS_GUESTCHAT: 0,
      UI_GUESTMANAGER_CHILDGUESTNAME: 1,
      UI_GUESTMANAGER_EMAIL: 1,
      UI_GUESTMANAGER_NUMBEROFDAYS: 1,
      UI_GUESTMANAGER_PHONE: 1,
      UI_GUESTMANAGER_ROOMNUM: 1,
    },
    words: { guestAlt: 'Resident', roomAlt: 'Apartment', arrivedAlt: 'Move-in', departedAlt: 'Move-out' },
  });

  // Returns only the id, because that is what the departmentIds of a user hold.
  const department = (customerId: number, departmentName: string) =>
    departments(store).insert({ customerId, departmentName }).id;
  // The first department inserted, which addSampleStaff refers to by the number 1. Put new
  // departments after it.
  const frontDesk = department(harbour.id, 'Front Desk');
  const housekeeping = department(harbour.id, 'Housekeeping');
  const maintenance = department(harbour.id, 'Maintenance');
  const management = department(harbour.id, 'Management');
  const office = department(alpine.id, 'Office');
  // The ids are dropped, since no user below belongs to these two. They share their names with
  // departments of the first customer, so a name alone doesn't identify a department.
  for (const name of ['Housekeeping', 'Maintenance']) department(alpine.id, name);

  // Adds a user in three layers: the blank user, then the sample defaults, then the caller's own
  // values. As the last layer wins, an entry can move to another customer or undo the two-factor
  // setup. The mobile number ends with the count of users before the insert plus 10, so the first
  // user in an empty store gets 10 and the next 11. That keeps the numbers distinct and two digits
  // long for up to 90 users.
  const add = (username: string, name: string, more: Partial<Draft<User>>) => {
    // Only the first two words count: 'Ada Lindqvist' becomes 'Ada' and 'Lindqvist', and a third
    // word would be lost. A single word leaves the last name empty.
    const [firstName = '', lastName = ''] = name.split(' ');
    users(store).insert({
      ...blankUser,
      customerId: harbour.id,
      username,
      password,
      firstName,
      lastName,
      mobile: `+1 212 555 01${String(users(store).size + 10)}`,
      tfaActive: 1,
      tfaEmail: username,
      ...more,
    });
  };
  // Each known right gets an explicit 1 or 0. A name that is not in allRights has no effect, so a
  // misspelt right is silently not granted.
  const rights = (names: string[]) =>
    Object.fromEntries(allRights.map((name) => [name, names.includes(name) ? 1 : 0])) as User['security'];
  // The reverse of rights: allBut('admin') sets admin to 0 and the rest to 1, and allBut() grants
  // everything.
  const allBut = (...names: string[]) => rights(allRights.filter((name) => !names.includes(name)));
  // The rights for working with a record, shared by the users who handle whole records.
  const record = ['updateRecord', 'recordJourney', 'recordLabels', 'recordTasks', 'recordDeals', 'recordChat'];

  // The only super-admin of the sample. The admin right doesn't let others change this user;
  // staff.spec.ts relies on that.
  add('admin@demo.test', 'Ada Lindqvist', {
    roleId: 2,
    security: allBut(),
    superAdmin: true,
    departmentIds: [management],
  });
  add('manager@demo.test', 'Marcus Oyelaran', { security: allBut('admin'), departmentIds: [management, frontDesk] });
  add('frontdesk@demo.test', 'Fiona Castellanos', {
    security: rights(['recordManager', 'taskManager', 'dashboard', 'chat', 'invoices', 'reports', ...record]),
    departmentIds: [frontDesk],
  });
  // Has contactManager but not recordManager, which shows the console without the list of records.
  add('contacts@demo.test', 'Conrad Whitlock', {
    security: rights(['contactManager', 'updateRecord', 'recordLabels']),
    departmentIds: [frontDesk],
  });
  // Takes back the two-factor values that add fills in, so that this user still has the setup
  // ahead.
  add('new@demo.test', 'Nadia Brandvold', {
    security: rights(['recordManager', 'contactManager', 'taskManager', 'chat', ...record]),
    tfaActive: 0,
    tfaEmail: null,
    departmentIds: [frontDesk],
  });
  // Overrides the default customer, so the department must be one of that customer too.
  add('admin@other.test', 'Otto Berchtold', {
    customerId: alpine.id,
    roleId: 2,
    security: allBut(),
    departmentIds: [office],
  });
  // This user and the next have equal rights and differ only in department.
  add('hana@demo.test', 'Hana Sorensen', {
    security: rights(['taskManager', 'chat', 'posts']),
    departmentIds: [housekeeping],
  });
  add('milo@demo.test', 'Milo Achterberg', {
    security: rights(['taskManager', 'chat', 'posts']),
    departmentIds: [maintenance],
  });
  // The travel manager of a company, who sees only the stays of that company.
  add('travel@northwind.test', 'Nora Falkenberg', { security: rights(['recordManager']), companyId: 1 });
  // Can be told from the others in lists by activeFlag 0, and serves as an example of a user who
  // has left.
  add('former@demo.test', 'Felix Dunmore', {
    security: rights(['recordManager']),
    active: false,
    departmentIds: [frontDesk],
  });
}
