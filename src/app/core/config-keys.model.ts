/*
 * All keys of a customer's configuration, with their texts on the configuration page. Console and server can read only these
 * keys. To add one, add a line to its group: `SETTINGS_QUIET: toggle('Quiet Hours', 'What changes while it is on.')`. The
 * console imports only the type, and gets the texts from the server.
 */

export interface KeyDefinition {
  /**
   * `ConfigService` finds a setting by its key and not by this text, so a title can be reworded
   * without touching any lookup. Renaming the key itself is different: `check` gives null when the
   * server's reply has no entry under the new name.
   */
  title: string;
  /**
   * For a switch, this tells what holds while it is on, and the key can suggest the opposite.
   * `UI_FILTER_NAME`, for example, hides the search by name when it is on. For other types, it is
   * also the place to say what an empty value means, as `DEAL_EXPIRATION_DAYS` and
   * `CHAT_AUTO_MESSAGE` do.
   */
  description: string;
  /**
   * `kind` accepts only a member of this union, so a new type has to be added here before a helper
   * can be made for it. It describes the setting, not the form in which its value arrives: a
   * 'boolean' can come as 1, "1" or true, which is why switches are read with
   * `ConfigService.isOn`.
   */
  dataType: 'boolean' | 'int' | 'html' | 'select' | 'time' | 'textarea' | 'text' | 'qbbutton';
  /**
   * The lowest number allowed for an 'int'. With 1, zero is ruled out, so an option that never
   * expires needs an empty `DEAL_EXPIRATION_DAYS`, not 0. An upper limit has no field of its own;
   * `PASSWORD.LENGTH` names its 28 in the description.
   */
  min?: number;
  /**
   * The choices of a 'select'. `value` is what the setting holds and `text` is what people read,
   * so a text can be reworded freely, while a changed value no longer matches what customers have
   * already chosen.
   */
  options?: { value: string | number; text: string }[];
  /** The text must be an e-mail address. */
  email?: boolean;
  /** The server never sends this value. If it is set, the configuration page shows dots, and the console reads 1. */
  secret?: boolean;
}

/**
 * Takes the type first and returns a function for the rest, so that each helper below is fixed to
 * one type. `more` is spread last: its fields are added to the definition, and would replace the
 * title, description or type if they had the same name. Without `more`, the spread adds nothing.
 * `kind('int')('A', 'B', { min: 1 })` gives `{ title: 'A', description: 'B', dataType: 'int', min:
 * 1 }`.
 */
const kind =
  (dataType: KeyDefinition['dataType']) =>
  (title: string, description: string, more?: Partial<KeyDefinition>): KeyDefinition => ({
    title,
    description,
    dataType,
    ...more,
  });

/**
 * This and the other helpers must stay above `configGroups`, which calls them while the module
 * loads. A `const` that is used before its line has run throws a ReferenceError.
 */
const toggle = kind('boolean');
const number = kind('int');
/**
 * Pass `email` or `secret` as the third argument where the plain text needs it, as
 * `SETTINGS.GROUPEMAIL` and `SETTINGS_AIG_TOKEN` do.
 */
const text = kind('text');
const lines = kind('textarea');
const html = kind('html');
const time = kind('time');
/**
 * Turns each pair into an option and keeps the order: `[2, 'Text Message']` becomes `{ value: 2,
 * text: 'Text Message' }`. Numbers stay numbers and strings stay strings. The channel numbers of
 * `SETTINGS_CUSTOMMESSAGE_CHANNELOVERRIDE` are the ids from `notificationChannels`, where 8 is
 * 'Text, then Email'; its 0 stands for no channel and has no entry there. Inside the callback,
 * `text` is the second half of the pair, not the helper above.
 */
const select = (title: string, description: string, choices: [value: string | number, text: string][]) =>
  kind('select')(title, description, { options: choices.map(([value, text]) => ({ value, text })) });

/**
 * `satisfies` at the end checks each definition but keeps the exact names of groups and keys. With
 * a type annotation in its place, the keys would widen to `string`, and a misspelt key passed to
 * `check` or `isOn` would compile. Use a key in one group only: the compiler reports a duplicate
 * within a group, but not the same key in two groups.
 */
export const configGroups = {
  General: {
    'SETTINGS.GROUPEMAIL': text('Group Email', 'One address that reaches all of your employees.', { email: true }),
    SETTINGS_DASHBOARDTYPE: select('Dashboard View', 'What "Dashboard" in the navigation opens.', [
      ['ROOMS', 'Rooms'],
      ['GUESTS', 'Guests'],
    ]),
    WIDGET_SHOWAVAILABLEFOR: toggle('Available For', 'Staff choose in their user menu what they are available for.'),
    SETTINGS_REPORT_ENABLENEWREPORTVERSION: toggle('Pivot Reports', 'Staff can create reports of their own.'),
  },
  'Record Lists': {
    UI_GUESTMANAGER_EMAIL: toggle('Show Email', 'The card of a record shows the e-mail address.'),
    UI_GUESTMANAGER_PHONE: toggle('Show Phone', 'The card of a record shows the mobile number.'),
    UI_GUESTMANAGER_CONFIRMATION: toggle('Show Confirmation Number', 'The card of a stay shows it.'),
    SETTINGS_SHOWCOMPANYNAME: toggle('Show Company', "The card of a stay shows the guest's company."),
    UI_GUESTMANAGER_LOYALTY: toggle('Show Loyalty Status', 'The card of a stay shows it.'),
    UI_GUESTMANAGER_RATING: toggle('Show Rating', "The card of a stay shows the guest's rating."),
    UI_GUESTMANAGER_RATECODE: toggle('Show Rate Code', 'The card of a stay shows it.'),
    UI_GUESTMANAGER_ACTION: toggle('Show Message Marks', 'Marks on the card show which messages a guest has got.'),
    UI_GUESTMANAGER_CHILDGUESTNAME: toggle('Name Linked Guests', 'A stay that belongs to another one names its guest.'),
    UI_FILTER_NAME: toggle('Hide Name Search', 'The lists of stays and contacts have no search by name.'),
    UI_FILTER_CONFNUM: toggle('Hide Confirmation Search', 'The list of stays has no search by confirmation number.'),
    SETTINGS_DEFAULTFILTER_SHOWME: select(
      'Filter After a Reset',
      'The list shows these stays when you reset the filter.',
      [
        ['currentlyStaying', 'Not departed yet'],
        ['arrivingToday', 'Arriving today'],
        ['departingToday', 'Departing today'],
      ],
    ),
  },
  'Record Details': {
    UI_GUESTMANAGER_ADDRESS: toggle('Address', 'The forms of stays and contacts ask for an address.'),
    UI_GUESTMANAGER_DATEOFBIRTH: toggle('Date of Birth', 'The forms of stays and contacts have a field for it.'),
    UI_GUESTMANAGER_PHONE2: toggle('Second Phone Number', 'The forms of stays and contacts have a field for it.'),
    UI_GUESTMANAGER_PHONE3: toggle('Third Phone Number', 'The forms of stays and contacts have a field for it.'),
    UI_GUESTMANAGER_HIDECONTACT: toggle('Hide Contact Details', "Pages don't show guests' numbers and addresses."),
    UI_GUESTMANAGER_NUMBEROFDAYS: toggle('Count Days', 'The length of a stay is counted in days, not in nights.'),
    UI_GUESTMANAGER_CHECKOUT: toggle('Checkout Time', 'A stay has a checkout time of its own.'),
    SETTINGS_STANDARDCHECKOUTTIME: time('Standard Checkout Time', 'A new stay gets this time.'),
    UI_GUESTMANAGER_GUESTLINK: toggle('Link Stays', 'A stay can be linked to the stay of another guest.'),
    SETTINGS_SHOWHIDE_ADDSUBTENANT: toggle('Add Sub Tenants', 'Stays offer the button "Add sub tenants".'),
    UI_GUESTMANAGER_UNBRANDEDCONCIERGE: toggle('3rd Party Reservations', 'A stay can be marked as booked elsewhere.'),
    SETTINGS_CONFIRMATIONNUMBERREADONLY: toggle('Lock Confirmation Numbers', "A stay's number can't be changed."),
    SETTINGS_DISABLEGUESTUPDATE: toggle(
      'Lock Record Details',
      'Only users with the right to override settings can save the details of a record.',
    ),
    SETTINGS_GUESTDETAILDEFAULT: select('First Tab of a Stay', 'A link to a stay opens this tab.', [
      ['update', 'Details'],
      ['journey', 'Journey'],
      ['labels', 'Labels'],
      ['tasks', 'Tasks'],
    ]),
    SETTINGS_CONTACTREFRESHINTERVAL: number(
      'Contact Refresh',
      'Contact pickers load their list again after this number of seconds.',
      {
        min: 1,
      },
    ),
    SETTINGS_AIG_TOKEN: text(
      'Background Check Token',
      'You get this token from your screening agency. With it, you can check guests.',
      {
        secret: true,
      },
    ),
  },
  'Rooms and Options': {
    UI_GUESTMANAGER_ROOMNUM: toggle('Room Number', 'Stays show their room, and their forms ask for it.'),
    UI_GUESTMANAGER_ROOMTYPE: toggle('Room Type', 'Stays show their room type, and their forms ask for it.'),
    UI_GUESTMANAGER_DETAILEDROOMS: toggle('Detailed Rooms', 'A room is named with its building.'),
    UI_GUESTMANAGER_HIDEROOMTYPE: toggle('Hide Type in Room Pickers', 'Room pickers show only the number of a room.'),
    ROOM_SHARING: toggle('Room Sharing', 'Rooms of a building can be shared with other customers.'),
    DEAL_EXPIRATION_DAYS: number(
      'Option Expiration',
      "A new option expires after this number of days. If this is empty, options don't expire.",
      {
        min: 1,
      },
    ),
    SETTINGS_ROOMUPGRADE_PROCESS: select('Room Upgrades', '"Detailed" shows the upgrades in the menu of the stays.', [
      ['Simple', 'Simple'],
      ['Detailed', 'Detailed'],
    ]),
    SETTINGS_ROOMUPGRADE_REMINDER: time(
      'Room Upgrade Reminder',
      'Each day, staff are reminded from this time on, until they have looked.',
    ),
    SETTINGS_BOOKINGWIDGET_URL: text(
      'Booking Widget Address',
      'The direct booking link of a building begins with this address.',
    ),
  },
  'Messages and Chat': {
    SETTINGS_GUESTCHAT: toggle('Guest Chat', 'Staff chat with guests, and messages can go to the guest app.'),
    SETTINGS_CHAT_OFFLINEMESSAGE: toggle('Reach Offline Guests', 'Staff can send a chat line as a message too.'),
    CHAT_AUTO_ACTIVE: toggle('Auto Reply', 'Guests who write in the chat get an automatic answer.'),
    CHAT_AUTO_MESSAGE: lines(
      'Auto Reply Message',
      'This is the text of the automatic answer. If it is empty, no answer is sent.',
    ),
    CHAT_AUTO_START: time(
      'Auto Reply From',
      'The automatic answer starts at this time. Without both times, it is sent all day.',
    ),
    CHAT_AUTO_END: time('Auto Reply Until', 'The automatic answer ends at this time. This can be the next morning.'),
    SETTINGS_CUSTOMMESSAGE_TEMPLATE: lines('Custom Message Template', 'Your own text takes the place of [manual].'),
    SETTINGS_CUSTOMMESSAGE_SENDASUSER: toggle(
      'Send as User',
      'Custom messages have the name of the user who writes them.',
    ),
    SETTINGS_CUSTOMMESSAGE_CHANNELOVERRIDE: select(
      'Custom Message Channel',
      'This channel is used for guests who have chosen none.',
      [
        [0, 'None'],
        [2, 'Text Message'],
        [3, 'Email'],
        [5, 'Text and Email'],
        [8, 'Text, then Email'],
        [9, 'Email, then Text'],
      ],
    ),
    UI_GUESTJOURNEY_SHOWMESSAGES: toggle(
      'Message Texts in the Journey',
      'The journey shows the texts of sent messages.',
    ),
    UI_ENABLEFAX: toggle('Fax', 'Fax is offered as a message channel.'),
  },
  Tasks: {
    SETTINGS_TASK_DUETIME: time('Standard Due Time', 'A new task gets this time.'),
    UI_TASKS_SHOWGUESTROOM: toggle('Lead with the Room', 'A task names its room before its guest.'),
    SETTINGS_TASK_REPAIRS: lines(
      'Departments That Repair',
      'Write one department on each line. When a guest moves to another room, the tasks of these departments stay with the old room. Other open tasks move with the guest.',
    ),
    SETTINGS_REQUESTS_COMMENT: toggle(
      'Comment on Requests',
      "Staff write a comment when they complete a guest's request.",
    ),
  },
  Invoicing: {
    INVOICES_ENABLED: toggle('Invoicing', 'The console offers invoices, rates and payments.'),
    SETTINGS_HIDENAV_RATEGRID: toggle('Hide Rate Grid', 'The navigation has no entry for it.'),
    SETTINGS_HIDENAV_DISCOUNTTEMPLATES: toggle('Hide Discount Templates', 'The navigation has no entry for them.'),
    UI_SIDEBAR_FINANCIALLISTS: toggle(
      'Financial Lists',
      'The navigation has an entry for the lists of the accounting system.',
    ),
    PAYMENT_GATEWAY: select(
      'Payment Gateway',
      "This company charges and refunds cards. You can't enter any payment until you choose one, not even in cash.",
      [
        [1, 'Stripe'],
        [2, 'WorldNet'],
      ],
    ),
    STRIPE_ENABLED: toggle('Stripe', 'Stripe gets a copy of each invoice.'),
    QB_ACCESS: kind('qbbutton')('Connect QuickBooks', 'A window opens. There you allow access to your books.'),
  },
  Passwords: {
    'PASSWORD.LENGTH': number(
      'Password Length',
      'A new password needs at least this number of characters. You can choose up to 28.',
      {
        min: 1,
      },
    ),
    'PASSWORD.COMPLEXITY': select('Password Complexity', 'A new password must contain these characters.', [
      [1, 'Letters and numbers'],
      [2, 'Both cases, number and symbol'],
    ]),
  },
  'Guest App': {
    'CONCIERGE.WELCOME': html('Welcome Text', 'Guests read this text when they open the app for the first time.'),
  },
} satisfies Record<string, Record<string, KeyDefinition>>;

/**
 * Derived from the object, so a line added to a group extends `ConfigKey` without a second list to
 * maintain.
 */
type Groups = typeof configGroups;

/**
 * Maps each group to the union of its keys, then indexes the result with all group names to join
 * these unions. The shorter `keyof Groups[keyof Groups]` would keep only keys that all groups
 * share, which is none. A name with a dot, such as 'PASSWORD.LENGTH', is one whole key and not a
 * path. `fieldHints` comes in the same reply but isn't a member, so `CustomerConfigMap` adds it
 * separately.
 */
export type ConfigKey = { [Group in keyof Groups]: keyof Groups[Group] }[keyof Groups];
