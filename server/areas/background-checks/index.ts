/*
 * Invites an applicant by email, takes the answer from the outbox and plays the agency that
 * decides. An application goes from invited to processing when it is answered, then to accepted or
 * rejected, or from invited to cancelled. No timer runs: decided() stores a due result when
 * somebody next reads the application, so code that reports a status has to go through it or
 * through groupOf(). Changes after the invitation go through change(), whose timestamp is also the
 * start of the agency's processing time.
 */
import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Area } from '../../platform/area.ts';
import { dayIn, shownDay } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { escapeHtml } from '../../platform/html.ts';
import type { Asker } from '../../platform/owned.ts';
import { readerOf } from '../../platform/confined.ts';
import { pdfFromHtml } from '../../platform/pdf.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { emailChannel } from '../core/lists.service.ts';
import { allowed, editedTexts, messageEdits, reminderIn } from '../guest-messages/edits.service.ts';
import { aboutRecord } from '../guest-messages/render.service.ts';
import { sendStored } from '../guest-messages/send.service.ts';
import { ownMessages } from '../guest-messages/stored-messages.service.ts';
import { ownStays } from '../records/records.service.ts';
import { applications, ownApplications, status, type Application } from './applications.service.ts';
import { addSampleApplications } from './sample.ts';

/**
 * The index is the status id, so 3 gives "Accepted". Ids begin at 1, and the empty first entry
 * keeps the places in step with them.
 */
const statusNames = ['', 'Not Submitted', 'Being Processed', 'Accepted', 'Rejected', 'Cancelled'];
/**
 * The invitation carries this kind and takeAnswers() registers for it, so both must use the same
 * value for a reply to get here.
 */
const answerKind = 'background check';

/**
 * In milliseconds, counted from the application's last change.
 */
const agencyTakes = 20_000;

/**
 * The client sends an id under the older name, and handlers get the stay's record as `stay`.
 * Looking it up through ownStays keeps out stays that the user may not see.
 */
const stay = field.record(ownStays).sentAs('customerguestinstanceId');
const ofApplication = { backgroundcheckId: field.record(ownApplications) };

/**
 * Without a group, or with null, the application starts a group of its own.
 */
const invitation = {
  stay,
  groupId: field.id().optional().sentAs('backgroundcheckgroupId').like(null),
  firstName: field.text(200),
  lastName: field.text(200),
  email: field.email(),
  ...messageEdits,
};

/**
 * Background checks by an agency, whose part this server plays. The invitation is in the outbox. Answering it there submits the
 * application, and the result follows 20 seconds later.
 */
export const backgroundChecksArea: Area = {
  name: 'background-checks',
  setUp: addBackgroundChecks,
  sample: addSampleApplications,
};

function addBackgroundChecks(server: Server): void {
  const { store, outbox } = server;

  server.post(recordAddresses.backgroundChecks, 'recordManager', { stay }, (call) => {
    // One application is enough to find the rest, because groupOf() also collects the other groups
    // on the same stay.
    const [first] = ownApplications.by(call, 'stayId', call.sent.stay.id);
    return first ? groupOf(call, first.groupId).map(sentApplication) : [];
  });

  server.post(recordAddresses.backgroundGroup, 'recordManager', { backgroundcheckgroupId: field.id() }, (call) => {
    // This also stores results that are due, so the counts below are up to date.
    const group = groupOf(call, call.sent.backgroundcheckgroupId);
    const count = (statusId: number) => group.filter((application) => application.statusId === statusId).length;
    const [notSubmittedCount, waitingCount, rejectedCount] = [
      count(status.invited),
      count(status.processing),
      count(status.rejected),
    ];
    // One accepted application is needed, and none may be open or rejected. Cancelled ones don't
    // count: statuses 3 and 5 give accepted, but 3 and 2 don't. An empty group isn't accepted
    // either.
    return {
      accepted: count(status.accepted) > 0 && !notSubmittedCount && !waitingCount && !rejectedCount,
      notSubmitted: notSubmittedCount > 0,
      notSubmittedCount,
      waiting: waitingCount > 0,
      waitingCount,
      rejected: rejectedCount > 0,
      rejectedCount,
    };
  });

  server.post(recordAddresses.newBackgroundCheck, 'recordManager', invitation, (call) => invite(server, call));

  const cancellation = { ...ofApplication, backgroundcheckstatusId: field.id() };
  server.post(recordAddresses.cancelBackgroundCheck, 'recordManager', cancellation, ({ sent }) => {
    const application = sent.backgroundcheckId;
    // The client names the new status itself, so everything but "cancelled" is refused here.
    if (sent.backgroundcheckstatusId !== status.cancelled) throw new Refusal(400, 'You can only cancel an application');
    // Once it is answered, the agency has the application and its verdict is already stored, so it
    // can't be withdrawn.
    if (application.statusId !== status.invited) throw new Refusal(400, 'This application has already been submitted');
    return sentApplication(change(store, application, { statusId: status.cancelled }));
  });

  server.post(recordAddresses.backgroundResult, 'recordManager', ofApplication, async (call) => {
    const { sent, customer } = call;
    // The result may have become due since the last list, so it is settled before the status is
    // tested.
    const application = decided(store, sent.backgroundcheckId);
    if (application.statusId !== status.accepted) throw new Refusal(400, 'There is no result yet');
    const { firstName, lastName, email, lastModifiedDate } = application;
    // The applicant's details are free text. Escaping shows a name with "<" as it was typed
    // instead of reading it as markup.
    const report = `
      <h1>Background Check</h1>
      <p>Applicant: ${escapeHtml(`${firstName} ${lastName}, ${email}`)}</p>
      <p>Result: Accepted on ${shownDay(dayIn(customer.timeZone, lastModifiedDate))}</p>`;
    const pdf = await pdfFromHtml(readerOf(call), report, { title: `Background Check: ${firstName} ${lastName}` });
    return () => ({ pdf: pdf.toString('base64') });
  });

  outbox.takeAnswers(answerKind, ({ answer }, reply) => {
    const application = applications(store).get(Number(answer?.['id']));
    // An unknown application has no status, so it is refused here as well, like a second answer or
    // an answer after a cancellation.
    if (application?.statusId !== status.invited) throw new Refusal(400, 'This application is no longer open');
    // Only the whole reply counts, in upper or lower case: "Reject" gives 4, while "Please reject"
    // gives 3.
    const verdict = reply.toLowerCase() === 'reject' ? status.rejected : status.accepted;
    // The verdict is fixed now but kept apart from the status until the processing time is over.
    // The timestamp that change() sets starts that time.
    change(store, application, { statusId: status.processing, verdict });
  });
}

/**
 * Stores the application first, because the invitation needs its id for the answer, and then sends
 * the message.
 */
function invite(server: Server, call: Call<typeof invitation>) {
  const { store } = server;
  const { customer, sent } = call;
  const { groupId: asked, firstName, lastName, email } = sent;
  // groupOf() finds only applications that the user may see, so the group of another customer
  // looks empty and is refused.
  if (asked && !groupOf(call, asked).length) throw new Refusal(400, 'There is no such group of applications');
  const now = new Date().toISOString();
  const details = {
    stayId: sent.stay.id,
    statusId: status.invited,
    firstName,
    lastName,
    email,
    createdDate: now,
    lastModifiedDate: now,
  };
  const application = applications(store).insert({
    ...details,
    customerId: customer.id,
    groupId: asked ?? 0,
    verdict: null,
  });
  // A new group takes the id of its first application, which is known only after the insert.
  // Application 7 thus goes from group 0 to group 7. Later applications join by sending 7.
  if (!asked) applications(store).update(application.id, { groupId: application.id });
  sendInvitation(server, call, application);
  // Read again, so that the reply has the group id that was set after the insert.
  return sentApplication(applications(store).get(application.id)!);
}

/** Sends the invitation to the applicant only. If it can't be sent, an error undoes the new application too. */
function sendInvitation(server: Server, call: Call<typeof invitation>, { id, email }: Application): void {
  const { sent } = call;
  // The first message marked for background checks is used. The request can edit its text but
  // doesn't choose another message.
  const message = ownMessages.list(call).find(({ backgroundMessage }) => backgroundMessage);
  if (!message) throw new Refusal(400, 'Choose a message for background checks first');
  // The applicant's address is the only recipient, whatever the message itself says. The kind and
  // id under `answer` lead a reply back to this application.
  const edits = {
    ...editedTexts(message, sent),
    emailFromType: sent.emailFromType,
    emailFromId: sent.emailFromId,
    attachments: allowed(call, sent.attachmentList, message),
    reminder: reminderIn(sent),
    channelId: emailChannel,
    recipients: [{ username: email }],
    answer: { to: { kind: answerKind, id }, hint: 'Answer to submit it; answer "reject" to have it rejected.' },
  };
  const about = aboutRecord(server.store, call, sent.stay);
  const { success, fail } = sendStored(server, message, about, { overrideSendLimit: true, edits });
  // Sending reports failures in a list instead of throwing, so an empty success list has to become
  // an error here. Otherwise an application would remain that nobody was invited to.
  if (!success.length) throw new Refusal(400, fail[0]?.message ?? 'The invitation could not be sent');
}

/** The applications of a group. After a merge, a stay can have applications of two groups, which then count as one. */
function groupOf(asker: Asker, groupId: number): Application[] {
  // Goes from the group to the stays of its members, and from these to all groups on those stays.
  // If a stay has applications of groups 7 and 9, asking for either gives both.
  const members = ownApplications.by(asker, 'groupId', groupId);
  const groups = members
    .flatMap(({ stayId }) => ownApplications.by(asker, 'stayId', stayId))
    .map((application) => application.groupId);
  // Several members usually name the same group. The set keeps each group once, so no application
  // is listed or counted twice.
  return [...new Set(groups)]
    .flatMap((id) => ownApplications.by(asker, 'groupId', id))
    .map((application) => decided(asker.store, application));
}

/** Gives an application the simulated agency's result, once the agency's processing time is over. */
function decided(store: Store, application: Application): Application {
  const { verdict, statusId, lastModifiedDate } = application;
  // Without a verdict nothing is due, so an application stored as processing with null stays that
  // way. With one, a change at 12:00:00 is due just after 12:00:20.
  const due = verdict && statusId === status.processing && Date.parse(lastModifiedDate) + agencyTakes < Date.now();
  return due ? change(store, application, { statusId: verdict }) : application;
}

/**
 * The timestamp comes after the spread, so it wins over a date in `changes`.
 */
const change = (store: Store, { id }: Application, changes: Partial<Application>): Application =>
  applications(store).update(id, { ...changes, lastModifiedDate: new Date().toISOString() });

/**
 * Translates the stored names into those that the client uses. The verdict is left out, so a
 * client can't see the outcome while the check is still being processed.
 */
function sentApplication({
  id,
  stayId,
  groupId,
  statusId,
  firstName,
  lastName,
  email,
  createdDate,
  lastModifiedDate,
}: Application) {
  return {
    backgroundcheckId: id,
    backgroundcheckgroupId: groupId,
    customerguestinstanceId: stayId,
    backgroundcheckstatusId: statusId,
    backgroundCheckStatusName: statusNames[statusId] ?? '',
    firstName,
    lastName,
    email,
    createdDate,
    lastModifiedDate,
  };
}
