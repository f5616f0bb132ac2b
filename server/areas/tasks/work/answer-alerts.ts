/*
 * Turns the saved answers of a checklist into messages. The save handler passes in the new answers
 * together with the submission before them. The difference between the two decides which answers
 * raise an alert, and the absence of an earlier one decides whether the checklist's own
 * notification goes out.
 */
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { type About, aboutRecord } from '../../guest-messages/render.service.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { contacts, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { notifyOfSurvey } from '../../surveys/notification.service.ts';
import { questions, raisesAlert, surveys } from '../../surveys/surveys.service.ts';
import type { StoredTask } from '../tasks.service.ts';
import { alertMembers } from '../telling.ts';
import { type Answer, saysSomething, type Submission } from './submissions.service.ts';

/**
 * Alerts the people on a task and its creator of checklist answers that are marked for an alert. The first time, it also sends
 * the checklist's own notification. When a checklist is corrected and sent again, unchanged answers raise no second alert.
 */
export function tellOfAnswers(
  server: Server,
  call: Call,
  task: StoredTask,
  answers: Answer[],
  before: Submission | undefined,
): void {
  const { store, user } = call;
  // Serves both as the line in the message and as the key for comparing submissions. An answer
  // "No" to "Lamp works?" gives `"Lamp works?": No`, so changing it to "Yes" makes a new key.
  const words = (answer: Answer) =>
    `"${answer.questionText}": ${answer.responseDescription ?? answer.responseText ?? 'a file'}`;
  // Without an earlier submission the set is empty, and no answer counts as known.
  const known = new Set(before?.answers.map(words));
  const alerts = answers.filter((answer) => {
    const question = questions(store).get(answer.questionId)!;
    return saysSomething(answer) && raisesAlert(store, question, answer.response) && !known.has(words(answer));
  });
  // The creator joins a copy of the list, so the stored task keeps its people. If the creator is
  // on the task already, alertMembers still writes to each user id once, and it skips the user who
  // sent the checklist.
  const people = [...task.people, { userId: task.created.userId, responsible: 0 as const }];
  const text = alerts.map(words).join('\n');
  if (alerts.length) alertMembers(server, user, 'Checklist alert', [{ task: { ...task, people }, text }]);
  if (!before) sendNotification(server, call, task);
}

function sendNotification(server: Server, call: Call, task: StoredTask): void {
  const { store, user, customer } = call;
  const record = stays(store).get(task.stayId ?? 0) ?? contacts(store).get(task.contactId ?? 0);
  // A stay takes precedence over a contact. A task with neither is described by its room alone.
  const about: About = record
    ? aboutRecord(store, call, record)
    : { customer, sender: user, room: rooms(store).get(task.roomId ?? 0) };
  const failure = notifyOfSurvey(server, surveys(store).get(task.tasksurveyId!)!, about);
  const kind = about.stay ? 'stay' : 'contact';
  // The failure is reported on the stay or contact, so a task without such a record has no place
  // for it.
  if (failure && record)
    tellStaff(server, kind, record.id, {
      about: `checklist of task ${task.id}`,
      text: failure,
    });
}
