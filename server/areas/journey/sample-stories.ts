/*
 * Gives selected stays a full example history: an email exchange, surveys, orders, a signed
 * document, a note and, once the guest has arrived, a repair with its follow-ups. The sample files
 * and one shared attachment are stored first, then the stays are handled one by one. The position
 * of a stay in the list picks its wording, device and optional entries, so the stories differ
 * without random numbers. Times are worked out from the arrival and the current time. The surveys
 * named here and at least three users per customer must exist before this runs.
 */
import { join } from 'node:path';

import { users } from '../../platform/accounts.ts';
import { escapeHtml } from '../../platform/html.ts';
import type { Server } from '../../platform/server.ts';
import { addSignedSample } from '../documents/sample-signed.service.ts';
import { messageAttachments } from '../files/attachments.service.ts';
import { contactOf, personName, type Stay } from '../records/records.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { surveys } from '../surveys/surveys.service.ts';
import { journeyEntries, type StoredEntry } from './journey.service.ts';
import { staysWithStory } from './sample-stays.service.ts';

const hour = 3_600_000;
const [terms, signature, tap] = ['short-stay-terms.pdf', 'guest-signature.png', 'dripping-tap.png'] as const;
const pathOf = (name: string) => join(import.meta.dirname, 'files', name);

/** Adds entries of every type to the stays that new users probably open first. Only stays with an alert get open entries. */
export function addSampleStories(server: Server): void {
  const { store, files } = server;
  for (const name of [terms, signature, tap]) files.addSample(pathOf(name), name, 1, name === terms);
  const fileName = 'Short Stay Terms.pdf';
  // The attachment is inserted once, and the reply email of each story refers to this same id. Its
  // storedName must be the name under which the terms were added above.
  const attachment = {
    messageAttachmentId: messageAttachments(store).insert({ customerId: 1, storedName: terms, fileName }).id,
    fileName,
  };
  // The index is more than a counter: pick, the device, the minutes of the timestamps, encryption
  // and the open entries depend on it. A change in the order of the stays therefore changes their
  // stories.
  for (const [index, stay] of staysWithStory(store).entries()) addStory(server, stay, index, attachment);
}

function addStory(server: Server, stay: Stay, index: number, attachment: object): void {
  const { store } = server;
  // Takes the customer's second and third user and skips the first. The notes and the reply email
  // read the id of the third without a check, so that user has to exist.
  const [, manager, desk] = users(store).by('customerId', stay.customerId);
  const contact = contactOf(store, stay);
  const guest = { displayname: personName(contact), sourcedevice: index % 2 ? 'android' : 'ios' };
  const arrival = Date.parse(stay.arrival) + 14 * hour;
  // Cycles through the choices by the stay's position. With three choices, index 4 gets the second
  // one (4 % 3 = 1); with two choices, it gets the first.
  const pick = <T>(...choices: T[]) => choices[index % choices.length]!;
  // Moves a time back by less than 50 minutes, so that entries don't share the same minute. For
  // index 2 and a time whose hour count leaves 10 when divided by 50, the shift is (14 + 10) % 50
  // = 24 minutes. It moves times back and not forward, so a past time stays in the past.
  const at = (time: number) => new Date(time - ((index * 7 + time / hour) % 50) * 60_000).toISOString();
  // Counts back from the arrival or from now, whichever is earlier. That keeps these entries in
  // the past even for a stay that begins next month.
  const before = (hours: number) => at(Math.min(arrival, Date.now()) - hours * hour);
  /** A time during the stay. 0 is the arrival (five days ago at most), and 1 is now. */
  const during = (share: number) => at(Date.now() - (1 - share) * Math.min(Date.now() - arrival, 120 * hour));
  const add = (type: StoredEntry['type'], timestamp: string, details: StoredEntry['details'], open = false) => {
    // Just closed orders get a resolver. An order with a documentInstanceId is resolved by the
    // manager, and other orders by the desk.
    const resolver = open || type !== 'order' ? undefined : details.documentInstanceId ? manager : desk;
    journeyEntries(store).insert({
      customerId: stay.customerId,
      subject: `stay ${stay.id}`,
      type,
      status: open ? 0 : 1,
      timestamp,
      resolvedBy: resolver?.id ?? null,
      resolvedAt: resolver ? new Date(Date.parse(timestamp) + hour / 3).toISOString() : null,
      details,
    });
  };
  const note = (timestamp: string, [subject, message]: string[]) =>
    add('log', timestamp, { subject, message, displayname: fullName(store, desk!.id) });
  // Takes the first survey with this name and fails if there is none, so the sample surveys must
  // be added earlier.
  const surveyNamed = (name: string) => surveys(store).by('surveyName', name)[0]!.id;
  const answer = (surveyName: string, groupName: string, Description: string, responseDescription: string) => ({
    surveyName,
    groupName,
    Description,
    responseDescription,
    languageCode: 'en',
  });

  // The story starts with the guest's question, hence toGuest 0. The hours passed to before get
  // smaller from entry to entry (190, 186, 96, 70, 50, 26), which puts the entries in order up to
  // the arrival. Names are escaped because emailText is HTML.
  add('message', before(190), {
    message: 'Imported email',
    sendAsName: guest.displayname,
    senderemail: contact.email,
    emailRecipients: 'team@demo.test',
    messageDelivered: before(190),
    emailSubject: 'A few questions before I arrive',
    emailText: `<p>Hello,</p><p>${pick('Is there a desk in the room? I will work from there on most days.', 'I come by car. Could you keep a space in the garage for me?', 'A parcel may get there before I do. Could you keep it for me?')} And what do I need to bring?</p><p>Kind regards,<br>${escapeHtml(guest.displayname)}</p>`,
    toGuest: 0,
  });
  // The reply follows four hours after the question. Its history lists the newest event first:
  // step 0, Opened, is at 183 hours before, while Delivered and Sent share the time of the
  // message, 186.
  add('message', before(186), {
    message: 'Before you arrive',
    sendAsName: fullName(store, desk!.id),
    senderemail: 'team@demo.test',
    emailRecipients: contact.email,
    emailSubject: 'Re: A few questions before I arrive',
    emailText: `<p>Dear ${escapeHtml(contact.firstName)},</p><p>That is arranged. Please bring a photo ID; everything else is in the room. Our terms are attached.</p>
      <table style="border-collapse:collapse"><tr><th style="padding:6px 16px;background:#e8f0f4;text-align:left">Check-in</th><td style="padding:6px 16px">from 15:00</td></tr>
      <tr><th style="padding:6px 16px;background:#e8f0f4;text-align:left">Confirmation</th><td style="padding:6px 16px">${stay.confirmationNumber}</td></tr></table>`,
    toGuest: 1,
    attachments: [attachment],
    history: (['Opened', 'Delivered', 'Sent'] as const).map((actionTypeDescription, step) => ({
      messageEventTypeDescription: 'Email',
      actionTypeDescription,
      createdDate: before(step ? 186 : 183),
    })),
  });
  add('group', before(96), {
    ...guest,
    surveyId: surveyNamed('Before you arrive'),
    responses: [
      answer('Before you arrive', 'Arrival', 'When do you expect to arrive?', pick('In the afternoon', 'After 20:00')),
      {
        ...answer('Before you arrive', 'Arrival', 'How are you travelling?', pick('By train', 'By car', 'By plane')),
        additionalText: 'With two large suitcases.',
      },
      answer('Before you arrive', 'Ungrouped', 'Which pillows do you like?', pick('Firm', 'Soft')),
    ],
    comment: 'Looking forward to it!',
    signatureUrl: signature,
    signatureName: guest.displayname,
  });
  // Of the stays with a guestAlert of 1, those at index 0, 2, 3 and 5 keep open entries, while 1
  // and 4 don't. This flag also decides about the second survey and the next booking below.
  const waits = stay.guestAlert === 1 && index % 3 !== 1;
  // An open order is dated about 22 hours ago, however long ago the guest arrived, so that it
  // looks recent. A closed one belongs to the time before the arrival.
  const signed = waits ? at(Date.now() - 22 * hour) : before(70);
  // A signed document is stored as an order. The fields from addSignedSample are spread last, so
  // they win over those of the same name above, and a documentInstanceId among them makes the
  // manager the resolver.
  add(
    'order',
    signed,
    {
      ...guest,
      requestTime: signed,
      ...addSignedSample(server, stay, { signed, waits, isEncrypted: index % 2 === 1, pdf: pathOf(terms), signature }),
    },
    waits,
  );
  // Ordered about 50 hours ahead but requested for the arrival itself, so requestTime and the
  // timestamp differ on purpose. The first line of the message serves as the name of the service,
  // and the rest as instructions.
  add('order', before(50), {
    ...guest,
    message: 'Welcome groceries\nOat milk instead of milk, please.',
    requestTime: new Date(arrival).toISOString(),
    orderValue: '39.00',
    serviceType: 'Dining',
    serviceCategory: 'Food and drink',
  });
  note(
    before(26),
    pick(
      ['Call before arrival', 'Would like a high floor, away from the street.\nPromised to do what we can.'],
      ['Second key', 'A colleague visits now and then and may have the second key.'],
    ),
  );
  // The entries below use during, which gives times in the future for a guest who has not arrived.
  // Such a stay ends its story here.
  if (arrival > Date.now()) return;

  // The repair, the message about it, the survey and the next booking refer to each other, so
  // their shares must keep rising: 0.3, 0.5, 0.7 and 0.8.
  add('order', during(0.3), {
    ...guest,
    message: 'Repair\nThe tap in the bathroom drips.',
    requestTime: during(0.3),
    media: `/files/${tap}`,
  });
  add('message', during(0.5), {
    message: 'Repair done',
    messageText: 'Your tap is mended. Sorry for the trouble!',
    textRecipients: contact.MobilePhone,
    conciergeText: 'Your tap is mended.',
    toGuest: 1,
    history: [{ messageEventTypeDescription: 'SMS', actionTypeDescription: 'Delivered', createdDate: during(0.5) }],
  });
  add(
    'group',
    during(0.7),
    {
      ...guest,
      surveyId: surveyNamed('How was your stay?'),
      responses: [
        answer('How was your stay?', 'Ungrouped', 'How would you rate your stay?', pick('Excellent', 'Good')),
        {
          ...answer('How was your stay?', 'Ungrouped', 'What can we do better?', 'The tap dripped.'),
          additionalText: 'But that was mended quickly.',
          additionalFile: tap,
        },
      ],
    },
    waits,
  );
  // Applies to index 0, 3, 6 and so on, where waits depends on guestAlert alone. The requested
  // time is 60 days and 14 hours after the stored departure, so it is a new stay and not a longer
  // one.
  if (index % 3 === 0)
    add(
      'order',
      during(0.8),
      {
        ...guest,
        message: 'Book Next Stay\nThe same room, if it is free.',
        requestTime: new Date(Date.parse(stay.departure) + 60 * 24 * hour + 14 * hour).toISOString(),
        orderQty: 7,
      },
      waits,
    );
}
