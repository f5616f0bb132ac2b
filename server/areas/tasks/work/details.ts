/*
 * Answers the requests of an open task page and passes changes on to others. Reading requests
 * reply to the caller alone. A new comment is stored, sent to the users who follow the task and
 * announced to its members, while label changes go through changeTask. Replies that confirm a
 * label wait for the commit.
 */
import type { TaskComment } from '../../../../src/app/tasks/task.model.ts';
import { field } from '../../../platform/fields.ts';
import { escapeHtml } from '../../../platform/html.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { optionalFile } from '../../files/uploads.service.ts';
import { fullName } from '../../staff/staff.service.ts';
import { taskLabel, taskLabelValue } from '../task-labels.ts';
import { deedOf, ownTasks, type StoredTaskComment, taskComments, tasks } from '../tasks.service.ts';
import { notifyMembers, shownTask, tellFollowers } from '../telling.ts';
import { changeTask } from './work.service.ts';
import { task } from './work.ts';

const comment = { task, comment: field.text(10_000).optional(), attachment: optionalFile };
/**
 * The value stays unread at this point because its form depends on the label, which taskLabelValue
 * receives along with it.
 */
const addedLabel = { task, tag: field.group({ taskLabel }), value: field.unread() };

/** In milliseconds. The same comment within this time is a repeated request after a lost reply. */
const repeatedWithin = 120_000;

/** The events of the task page: the task itself, its comments, labels and checklist. */
export function addDetailEvents(server: Server): void {
  const { store, events } = server;

  // The handler needs no check of its own: `taskId` is read as a record of ownTasks, and the
  // answer is given only once that has succeeded.
  server.post('/checkTaskCustomer', 'taskManager', { taskId: field.record(ownTasks) }, () => ({ access: true }));

  events.on('getTask', 'taskManager', { task }, (call) => void call.reply('sendTask', shownTask(call, call.sent.task)));

  events.on('getTaskComments', 'taskManager', { task }, ({ sent, reply }) => {
    const list = taskComments(store).by('taskId', sent.task.id);
    reply('getTaskComments', { taskId: sent.task.id, list: list.map((comment) => shownComment(server, comment)) });
  });

  events.on('addTaskComment', 'taskManager', comment, (call) => {
    const { task, comment: text, attachment } = call.sent;
    if (!text && !attachment) throw new Refusal(400, 'Write a comment or add a file');
    // Looks for this user's own last comment, so a colleague's comment in between doesn't hide a
    // repeated request.
    const last = taskComments(store)
      .by('taskId', task.id)
      .findLast(({ userId }) => userId === call.user.id);
    // The same text and file after 90 seconds only returns the stored comment, with no second
    // insert or message. After 150 seconds it counts as a new comment.
    if (last?.text === text && last.attachment === attachment && Date.now() - Date.parse(last.at) < repeatedWithin) {
      return void call.reply('addTaskComment', shownComment(server, last));
    }
    const added = taskComments(store).insert({ taskId: task.id, text, attachment, ...deedOf(call) });
    const isInCharge = task.people.some(({ userId, responsible }) => userId === call.user.id && responsible);
    tasks(store).update(task.id, { chatStatus: isInCharge ? 0 : 1 });
    // Nobody is left out of this event, so the author's open pages get the comment this way too
    // and no separate reply is sent. The message to members below does skip the author.
    tellFollowers(server, task, 'addTaskComment', () => shownComment(server, added));
    notifyMembers(server, call.user, [task], 'New comment on a task');
  });

  events.on('addTagToTask', 'taskManager', addedLabel, (call) => {
    const { task, tag, value } = call.sent;
    // A label that is already on the task keeps its value. The caller learns of this from the
    // result "T".
    const isThere = task.labels.some(({ tagId }) => tagId === tag.taskLabel.id);
    if (!isThere)
      changeTask(server, call, task, { labels: [...task.labels, taskLabelValue(call, tag.taskLabel, value)] });
    store.afterCommit(() => call.reply('sendTagToTaskResult', { result: isThere ? 'T' : 'F', maintenanceId: task.id }));
  });

  events.on('removeTagFromTask', 'taskManager', { task, tagId: field.id() }, (call) => {
    const { task, tagId } = call.sent;
    changeTask(server, call, task, { labels: task.labels.filter((value) => value.tagId !== tagId) });
  });
}

function shownComment(
  { store, files }: Server,
  { taskId, text, attachment, userId, at }: StoredTaskComment,
): TaskComment {
  // If the file can't be found, the comment is shown without the attachment fields.
  const file = attachment ? files.find(attachment) : undefined;
  return {
    maintenanceId: taskId,
    // Comments are typed as plain text but shown as HTML.
    comment: text && escapeHtml(text),
    ...(file && {
      attachment,
      filename: file.originalName,
      attachmentType: file.mediaType.startsWith('image/') ? 'image' : 'file',
    }),
    userName: fullName(store, userId),
    createdDate: at,
  };
}
