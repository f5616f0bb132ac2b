import { isClosed } from '../../../../../src/app/tasks/task.model.ts';
import { addTaskFromTemplate } from '../../../tasks/planning/from-template.service.ts';
import { type StoredTask, type TaskLink, tasks } from '../../../tasks/tasks.service.ts';
import { ownTaskTemplates } from '../../../tasks/templates.service.ts';
import { NothingToDo, type Perform } from './action-call.ts';

/** Creates a task from its template, for the stay and its room, or else for the contact or the room. */
export const createTask: Perform = ({ server, call, action, record }) => {
  const { stay, contact, room } = record;
  const template = ownTaskTemplates.get(call, action.tasktemplateId!);
  const link = {
    stayId: stay?.id ?? null,
    contactId: stay || room ? null : (contact?.id ?? null),
    roomId: room?.id ?? null,
  };
  if (action.ifNotExists && tasks(call.store).by('tasktemplateId', template.id).some(isThere(link)))
    throw new NothingToDo('There is such a task already');
  const { id } = addTaskFromTemplate(server, call, template, link);
  return { taskIds: [id] };
};

/**
 * Whether the task already exists. A stay gets each task once. A room or contact can get it again after the last one is done.
 */
const isThere = (link: TaskLink) => (task: StoredTask) =>
  link.stayId
    ? task.stayId === link.stayId
    : task.roomId === link.roomId && task.contactId === link.contactId && !task.archived && !isClosed(task);
