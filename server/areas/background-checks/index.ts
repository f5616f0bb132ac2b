import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import { optionalNumber, optionalText, text, wholeNumber } from '../../platform/read.ts';
import { shownDay } from '../../platform/days.ts';
import { escapeHtml, withoutTags } from '../../platform/html.ts';
import { pdfFromHtml } from '../../platform/pdf.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import type { Area } from '../../platform/area.ts';
import { findStay } from '../records/records.service.ts';
import { applications, status, type Application } from './applications.service.ts';
import { addSampleApplications } from './sample.ts';

const statusNames = ['', 'Not Submitted', 'Being Processed', 'Accepted', 'Rejected', 'Cancelled'];
const answerKind = 'background check';
const agencyTakes = 20_000;

/**
 * Background checks with an agency that this server plays: the invitation arrives in the outbox, answering it there
 * submits the application, and 20 seconds later the agency has decided.
 */
export const backgroundChecksArea: Area = {
  name: 'background-checks',
  setUp: addBackgroundChecks,
  sample: addSampleApplications,
};

function addBackgroundChecks(server: Server): void {
  const { store, outbox } = server;

  server.post(recordAddresses.backgroundChecks, 'recordManager', (call) => {
    const stay = findStay(
      store,
      call.customer.id,
      wholeNumber(call.body['customerguestinstanceId'], 'customerguestinstanceId'),
    );
    const groupId = applications(store).by('stayId', stay.id)[0]?.groupId;
    return groupId ? groupOf(store, call, groupId).map(sentApplication) : [];
  });

  server.post(recordAddresses.backgroundGroup, 'recordManager', (call) => {
    const group = groupOf(store, call, wholeNumber(call.body['backgroundcheckgroupId'], 'backgroundcheckgroupId'));
    const count = (statusId: number) => group.filter((one) => one.statusId === statusId).length;
    const [notSubmittedCount, waitingCount, rejectedCount] = [
      count(status.invited),
      count(status.processing),
      count(status.rejected),
    ];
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

  server.post(recordAddresses.newBackgroundCheck, 'recordManager', (call) => invite(server, call));

  server.post(recordAddresses.cancelBackgroundCheck, 'recordManager', (call) => {
    const application = ownApplication(store, call);
    if (wholeNumber(call.body['backgroundcheckstatusId'], 'backgroundcheckstatusId') !== status.cancelled) {
      throw new Refusal(400, 'An application can only be cancelled');
    }
    if (application.statusId !== status.invited) throw new Refusal(400, 'This application has been submitted already');
    return sentApplication(change(store, application, { statusId: status.cancelled }));
  });

  server.post(recordAddresses.backgroundResult, 'recordManager', async (call) => {
    const application = ownApplication(store, call);
    if (application.statusId !== status.accepted) throw new Refusal(400, 'There is no result yet');
    const { firstName, lastName, email, lastModifiedDate } = application;
    const report = `
      <h1>Background Check</h1>
      <p>Applicant: ${escapeHtml(`${firstName} ${lastName}, ${email}`)}</p>
      <p>Result: Accepted on ${shownDay(lastModifiedDate)}</p>`;
    const pdf = await pdfFromHtml(report, { title: `Background Check: ${firstName} ${lastName}` });
    return () => ({ pdf: pdf.toString('base64') });
  });

  outbox.takeAnswers(answerKind, ({ answer }, reply) => {
    const application = applications(store).get(Number(answer?.['id']));
    if (application?.statusId !== status.invited) throw new Refusal(400, 'This application is no longer open');
    const verdict = reply.toLowerCase() === 'reject' ? status.rejected : status.accepted;
    change(store, application, { statusId: status.processing, verdict });
  });
}

function invite({ store, outbox }: Server, { body, customer }: RequestCall) {
  const stay = findStay(store, customer.id, wholeNumber(body['customerguestinstanceId'], 'customerguestinstanceId'));
  const [firstName, lastName, email] = ['firstName', 'lastName', 'email'].map((name) =>
    text(body[name], name, 200).trim(),
  ) as [string, string, string];
  const now = new Date().toISOString();
  const asked = optionalNumber(body['backgroundcheckgroupId'], 'backgroundcheckgroupId');
  const known =
    asked &&
    applications(store)
      .by('groupId', asked)
      .some(({ customerId }) => customerId === customer.id);
  if (asked && !known) throw new Refusal(400, 'There is no such group of applications');
  const details = {
    stayId: stay.id,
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
  if (!asked) applications(store).update(application.id, { groupId: application.id });
  const message = withoutTags(optionalText(body['emailTextEdited'], 'emailTextEdited', 100_000) ?? '');
  outbox.send({
    channel: 'E-mail',
    to: email,
    subject: optionalText(body['emailSubjectEdited'], 'emailSubjectEdited', 300) || 'Your background check',
    text: `${message || `${firstName}, please submit your background check for ${customer.name}.`}\n\n(Answer to submit it; answer "reject" to have it rejected.)`,
    answer: { kind: answerKind, id: application.id },
  });
  return sentApplication(applications(store).get(application.id)!);
}

function ownApplication(store: Store, { customer, body }: RequestCall): Application {
  const application = applications(store).get(wholeNumber(body['backgroundcheckId'], 'backgroundcheckId'));
  if (application?.customerId !== customer.id) throw new Refusal(404, 'There is no such application');
  return decided(store, application);
}

/** A group's applications. After a merge a stay may stand in two groups: they count as one. */
function groupOf(store: Store, { customer }: RequestCall, groupId: number): Application[] {
  const members = applications(store).by('groupId', groupId);
  const groups = members.flatMap(({ stayId }) => applications(store).by('stayId', stayId)).map((one) => one.groupId);
  return [...new Set(groups)]
    .flatMap((id) => applications(store).by('groupId', id))
    .filter(({ customerId }) => customerId === customer.id)
    .map((application) => decided(store, application));
}

/** Brings in the agency's verdict when its time has come. */
function decided(store: Store, application: Application): Application {
  const { verdict, statusId, lastModifiedDate } = application;
  const due = verdict && statusId === status.processing && Date.parse(lastModifiedDate) + agencyTakes < Date.now();
  return due ? change(store, application, { statusId: verdict }) : application;
}

const change = (store: Store, { id }: Application, changes: Partial<Application>): Application =>
  applications(store).update(id, { ...changes, lastModifiedDate: new Date().toISOString() });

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
    backgroundCheckStatusName: statusNames[statusId],
    firstName,
    lastName,
    email,
    createdDate,
    lastModifiedDate,
  };
}
