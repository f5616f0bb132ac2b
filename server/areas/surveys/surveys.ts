/*
 * Serves surveys and the groups that their questions are sorted into. Adding and editing take the
 * same path: the form brings the request into its stored shape, check compares it with the
 * customer's other surveys and may refuse it, and only then is it written. If the survey is to be
 * the default, makeDefault runs last and takes the flag from the others of its type. What is
 * listed goes out through sentSurvey.
 */
import { SurveyType, widgetSurvey } from '../../../src/app/posts/surveys/survey.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { ownDocuments } from '../documents/documents.service.ts';
import { automaticMessage } from '../guest-messages/stored-messages.service.ts';
import { storedLabelFilter } from '../labels/stored-filter.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { ownDepartments } from '../staff/staff.service.ts';
import {
  ownQuestionGroups,
  ownQuestions,
  ownSurveys,
  questionGroups,
  sentSurvey,
  type StoredSurvey,
  surveys,
} from './surveys.service.ts';

/**
 * Questions arrive as objects, but only their ids are kept: a list with customerquestionId 7 and 9
 * becomes [7, 9].
 */
const group = {
  groupId: field.idOf(ownQuestionGroups).optional(),
  questionIds: field
    .list({ customerquestionId: field.idOf(ownQuestions) }, 500)
    .map((asked) => asked.map(({ customerquestionId }) => customerquestionId))
    .sentAs('questions'),
};

/**
 * The filter rows are numbered from 1 in the order they were sent, whatever number they bring
 * along. A default that is off becomes null, the same value that makeDefault writes, and a missing
 * anomwebAuth becomes 0.
 */
const surveyForm = {
  surveyName: field.text(200).titled('Survey Name'),
  surveyHeader: field.text(2000).optional(),
  active: field.flag(),
  questionSurveyTypeId: field.oneOf(Object.values(SurveyType)).titled('Survey Type'),
  defaultSurvey: field.flag().map((on) => on || null),
  groups: field.list(group, 100).sentAs('groupedQuestions'),
  filterLines: storedLabelFilter.map((rows) => rows.map((row, place) => ({ ...row, linenumber: place + 1 }))),
  preventLowFeedback: field.flag(),
  sendSurveyNotification: field.flag(),
  customerMessageId: automaticMessage.optional(),
  includeSignature: field.flag(),
  requirePrintedName: field.flag(),
  signatureHeader: field.text(2000).optional(),
  customerDocumentId: field.idOf(ownDocuments).optional(),
  statuses: field.list(field.wholeNumber(), 50),
  departments: field.list(field.idOf(ownDepartments), 200),
  anomwebAuth: field.oneOf([0, widgetSurvey]).or(0),
};

/**
 * Turns the id in the request into the stored survey, which must belong to the asker.
 */
const survey = field.record(ownSurveys).sentAs('questionSurveyId');
const groupName = field.text(200).titled('Group Name');

export function addSurveyEndpoints(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const listed = (call: Call) => ownSurveys.list(call).map((survey) => sentSurvey(call.store, survey));
  server.get('/management/getSurveys', ['manage', 'admin', 'posts'], listed);
  const type = field.wholeNumber();
  // Unlike the full list, this one leaves out inactive surveys.
  server.get('/management/getSurveysByType', ['taskManager', 'recordTasks', 'manage', 'admin'], { type }, (call) =>
    listed(call).filter(({ active, questionSurveyTypeId }) => active && questionSurveyTypeId === call.sent.type),
  );

  unlimited.post('/management/addSurvey', 'manage', surveyForm, (call) => {
    const { store, user, sent } = call;
    // No id is passed, because the new survey isn't stored yet and all the others count.
    check(call, sent);
    // The language is set only here; an edit doesn't send it, so the survey keeps that of its
    // creator.
    const added = surveys(store).insert({ ...sent, customerId: user.customerId, languageCode: user.languageCode });
    // Must follow the insert, because makeDefault looks for the chosen survey in the store by its
    // new id.
    if (added.defaultSurvey) makeDefault(call, added);
    return [{ questionSurveyId: added.id }];
  });
  unlimited.post('/management/editSurvey', 'manage', { survey, ...surveyForm }, (call) => {
    const { survey, ...sent } = call.sent;
    // The survey's own id is passed, so that the widget survey can be saved again without clashing
    // with itself.
    check(call, sent, survey.id);
    const edited = surveys(call.store).update(survey.id, sent);
    if (edited.defaultSurvey) makeDefault(call, edited);
    return { status: 'saved' };
  });
  // Changes nothing but the default flags, so it needs neither the form nor check.
  unlimited.post('/management/updateDefaultSurvey', 'manage', { survey }, (call) => {
    makeDefault(call, call.sent.survey);
    return { status: 'saved' };
  });

  server.get('/surveys/getGroups', 'manage', (call) =>
    ownQuestionGroups.list(call).map(({ id, ...group }) => ({ ...group, surveyQuestionGroupId: id })),
  );
  unlimited.post('/surveys/addGroup', 'manage', { groupName }, ({ store, customer, sent }) => ({
    insertId: questionGroups(store).insert({ ...sent, customerId: customer.id }).id,
  }));
  // The record is read from the request only for its id; the name is the one field that is
  // written.
  const renamed = { group: field.record(ownQuestionGroups).sentAs('surveyQuestionGroupId'), groupName };
  unlimited.post('/surveys/editGroup', 'manage', renamed, ({ store, sent }) => {
    questionGroups(store).update(sent.group.id, { groupName: sent.groupName });
    return { status: 'saved' };
  });
}

/**
 * Throws at the first rule that is broken and returns nothing otherwise, so callers must run it
 * before they write.
 */
function check(asker: Asker, sent: Sent<typeof surveyForm>, ownId?: number): void {
  // The ids of all groups are joined first, so a question in two groups is refused too: [4, 7] and
  // [7] make three ids but only two different ones.
  const asked = sent.groups.flatMap(({ questionIds }) => questionIds);
  if (new Set(asked).size < asked.length) throw new Refusal(400, 'A survey can have each question only once');
  if (sent.sendSurveyNotification && !sent.customerMessageId) {
    throw new Refusal(400, '"Survey Notification Message" is missing');
  }
  // Without an own id, no survey is left out.
  const others = ownSurveys.list(asker).filter(({ id }) => id !== ownId);
  // The value 0 is skipped, so any number of surveys can stay outside the widget.
  if (sent.anomwebAuth && others.some(({ anomwebAuth }) => anomwebAuth === sent.anomwebAuth)) {
    throw new Refusal(409, 'Another survey is already the widget survey');
  }
}

/**
 * Writes to each survey of the same type that the asker owns, the chosen one included, so one
 * default remains per type. Other types are not touched, and running it again gives the same
 * result.
 */
function makeDefault(asker: Asker, chosen: StoredSurvey): void {
  for (const { id } of ownSurveys.by(asker, 'questionSurveyTypeId', chosen.questionSurveyTypeId)) {
    surveys(asker.store).update(id, { defaultSurvey: id === chosen.id ? 1 : null });
  }
}
