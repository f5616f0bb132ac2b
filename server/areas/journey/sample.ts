/*
 * Fills an empty journey with sample entries for the stays and contacts that are already stored.
 * For each stay, the marks, the survey response and the alert decide which messages, survey, order
 * and note it gets, so that its journey agrees with the record. Contacts with an alert get an open
 * request, and the longer stories are added at the end. One generator of random numbers is handed
 * from stay to stay.
 */
import type { JourneyEntry } from '../../../src/app/records/open-record.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { randomNumbers, type RandomNumbers } from '../core/sample/sample-values.service.ts';
import { contacts, personName, stays, type Contact, type Stay } from '../records/records.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { surveys } from '../surveys/surveys.service.ts';
import { journeyEntries, type StoredEntry } from './journey.service.ts';
import { addSampleStories } from './sample-stories.ts';

/**
 * The keys are fields of a stay that mark a message as sent. The three texts are the message's
 * name, its email subject and a sentence that has to end so that the confirmation number and a
 * full stop can follow it.
 */
const messages = {
  welcomeMessage: ['Welcome', 'Your stay with us', 'We look forward to having you. Your confirmation number is'],
  readyroomMessage: [
    'Room ready',
    'Your room is ready',
    'Come by the front desk for your key. Your confirmation number is',
  ],
  oversatMessage: [
    'Second day',
    'How is your stay?',
    'Is everything as you like it? Write to us any time. Your confirmation number is',
  ],
  thankyouMessage: [
    'Thank you',
    'Thank you for staying with us',
    'We hope to see you again. Your confirmation number was',
  ],
} as const;

/**
 * The part before the line break is read as the name of the service, and the part after it as the
 * guest's instructions. A new order needs both to look right in forwarded messages.
 */
const orders = [
  'Extra towels\nTwo bath towels, please.',
  'Taxi to the airport\nTomorrow at 6:30, two people with three suitcases.',
  'Late checkout\nUntil 14:00 if that is possible.',
  'Baby cot\nFor tonight.',
  'Housekeeping\nPlease come after 15:00, I work nights this week.',
];

const notes = [
  ['Arrives late', 'Called from the airport: flight delayed, arrives after midnight. Key is in the night safe.'],
  ['Quiet room', 'Asked for a room away from the elevator at the next stay.'],
  ['Luggage', 'Two suitcases in the luggage room until 18:00.'],
  ['Allergy', 'No feather pillows.'],
  ['Invoice', 'Wants the invoice made out to the company.'],
] as const;

const hour = 3_600_000;

/**
 * Needs users, contacts, stays and surveys in the store, because the entries are derived from
 * them.
 */
export function addSampleJourneys(server: Server): void {
  const { store } = server;
  // One stored entry is enough to skip everything, so a second call adds no duplicates and a
  // journey in use is left alone.
  if (journeyEntries(store).size) return;
  // The stays share this generator, so an extra draw for one stay can change what later stays get.
  const random = randomNumbers(11);
  for (const stay of stays(store).all()) addSampleJourney(store, random, stay);
  for (const contact of contacts(store).all()) if (contact.alert) addContactRequest(store, contact);
  addSampleStories(server);
}

/** Adds the journey of a sample stay. It matches the stay's status and alerts. */
function addSampleJourney(store: Store, random: RandomNumbers, stay: Stay): void {
  const [first, , third] = users(store).by('customerId', stay.customerId);
  // Falls back to the first user if the customer has fewer than three. A customer with no user at
  // all would make this fail.
  const desk = third ?? first!;
  const contact = contacts(store).get(stay.contactId)!;
  const guest = personName(contact);
  const start = Date.parse(stay.arrival) + 14 * hour;
  // The stay's end is capped at now, so nothing is dated after the present. For a stay that
  // departs next week, end is the current time.
  const end = Math.min(Date.parse(stay.departure) + 14 * hour, Date.now());
  // For a future stay, start lies after end. The smaller of the two is then end itself, and the
  // range shrinks to the current moment instead of running backwards.
  const within = () => new Date(random.between(Math.min(start, end), end)).toISOString();
  // A closed order is resolved by the desk at the moment it was made. Other types and open orders
  // have no resolver.
  const add = (type: StoredEntry['type'], timestamp: string, details: Partial<JourneyEntry>, open = false) =>
    journeyEntries(store).insert({
      customerId: stay.customerId,
      subject: `stay ${stay.id}`,
      type,
      status: open ? 0 : 1,
      timestamp,
      resolvedBy: type === 'order' && !open ? desk.id : null,
      resolvedAt: type === 'order' && !open ? timestamp : null,
      details,
    });

  // The booking lies 60 to 900 hours before the arrival, or before now if the arrival is still to
  // come.
  const booked = Math.min(start, Date.now()) - random.between(60, 900) * hour;
  const sentAt = {
    welcomeMessage: booked,
    readyroomMessage: start,
    oversatMessage: start + 24 * hour,
    thankyouMessage: end,
  };
  // Object.entries loses the exact key type, and the cast restores it so that mark can index both
  // the stay and sentAt.
  for (const [mark, [message, emailSubject, text]] of Object.entries(messages) as [
    keyof typeof messages,
    readonly string[],
  ][]) {
    if (!stay[mark]) continue;
    // A mark may be set although its usual time has not come. If the guest arrived 10 hours ago
    // and oversatMessage is set, start plus 24 hours would be 14 hours ahead, so the message is
    // dated now.
    const timestamp = new Date(Math.min(sentAt[mark], Date.now())).toISOString();
    const body = `${text} ${stay.confirmationNumber}.`;
    add('message', timestamp, {
      message,
      emailSubject,
      emailText: `<p>${body}</p>`,
      messageText: body,
      textRecipients: contact.MobilePhone,
      emailRecipients: contact.email,
      toGuest: 1,
      messageDelivered: timestamp,
      history: [{ messageEventTypeDescription: 'Email', actionTypeDescription: 'Delivered', createdDate: timestamp }],
    });
  }
  // The answer repeats the response stored in the stay, so that both show the same rating. If the
  // customer has no survey of this name, the entry is still added, with an undefined surveyId.
  if (stay.response) {
    const answer = {
      surveyName: 'How was your stay?',
      groupName: 'Your stay',
      Description: 'How was your stay?',
      responseDescription: stay.responseDescription,
    };
    add('group', new Date(end).toISOString(), {
      surveyId: surveys(store).find(
        (survey) => survey.customerId === stay.customerId && survey.surveyName === answer.surveyName,
      )?.id,
      displayname: guest,
      sourcedevice: 'ios',
      responses: [answer],
    });
  }
  // A future stay gets no random orders or notes. One with an alert goes on, because the alert
  // needs an order that explains it.
  if (start > Date.now() && !stay.guestAlert) return;
  // An alert guarantees an order, dated 1 to 9 hours before the end so that it is recent. Without
  // an alert, chance decides, and the time is anywhere within the stay. The order stays open just
  // for a guestAlert of exactly 1; another truthy value gives a closed one.
  if (stay.guestAlert || random.chance(15)) {
    const timestamp = stay.guestAlert ? new Date(end - random.between(1, 9) * hour).toISOString() : within();
    add(
      'order',
      timestamp,
      {
        message: random.pick(orders),
        displayname: guest,
        sourcedevice: random.pick(['ios', 'android', 'Mac']),
        requestTime: timestamp,
      },
      stay.guestAlert === 1,
    );
  }
  if (random.chance(20)) {
    const [subject, message] = random.pick(notes);
    add('log', within(), { subject, message, displayname: fullName(store, desk.id) });
  }
}

/** Adds a request from the website's contact form to a contact with an alert. */
function addContactRequest(store: Store, contact: Contact): void {
  const answer = {
    surveyName: 'Contact form',
    groupName: 'Your request',
    Description: 'What can we do for you?',
    responseDescription: 'I would like to see a room in March.',
  };
  // The entry has the shape of a survey with one answer but no surveyId. Status 0 keeps it open,
  // which matches the contact's alert.
  journeyEntries(store).insert({
    customerId: contact.customerId,
    subject: `contact ${contact.id}`,
    type: 'group',
    status: 0,
    timestamp: new Date(Date.now() - 26 * hour).toISOString(),
    resolvedBy: null,
    resolvedAt: null,
    details: { displayname: personName(contact), sourcedevice: 'Windows', responses: [answer] },
  });
}
