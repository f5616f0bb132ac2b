/*
 * Assembles the tasks area: it registers the endpoint for task lists and the tasks part of a
 * record, then hands the server to the modules that add the other features. Both reads follow the
 * same path: they bring repeating tasks up to date, fetch the tasks that the asker may see, and
 * convert them for display.
 */
import { may } from '../../../src/app/core/session/rights.model.ts';
import { RecordDataType } from '../../../src/app/records/open-record.model.ts';
import { openFirst } from '../../../src/app/tasks/open-first.model.ts';
import type { Area } from '../../platform/area.ts';
import { addRecordPart } from '../records/parts.service.ts';
import { board, taskShower } from './board.service.ts';
import { addBulkUpdate } from './bulk.ts';
import { addCalendar } from './calendar.ts';
import { addSavedFilters } from './filter/saved-filters.ts';
import { selectTasks, taskFilter } from './filter/task-filter.service.ts';
import { showTasksInJourney } from './in-journey.ts';
import { addPlanning } from './planning/planning.ts';
import { keepSeriesUp } from './planning/repeating.ts';
import { addTemplateEndpoints } from './planning/templates.ts';
import { addReminders } from './reminders.ts';
import { addSampleTasks } from './sample/tasks.ts';
import { ownTasks } from './tasks.service.ts';
import { addChecklistEvents } from './work/checklist.ts';
import { addDetailEvents } from './work/details.ts';
import { addWorkEndpoints } from './work/work.ts';

export const tasksArea: Area = {
  name: 'tasks',
  setUp(server) {
    // Every console asks for the number of urgent tasks. Users who may not see tasks get an empty list.
    server.post('/tasks/get', 'everyone', taskFilter, (call) => {
      // A request for a single room is checked against a longer list of rights than a request for
      // the general list.
      if (!may(call.user, call.sent.customertabletId ? ['taskManager', 'admin', 'dashboard'] : 'taskManager'))
        return [];
      // Has to come before `selectTasks`, which reads the stored tasks. In the opposite order,
      // this answer would miss whatever the call changes in them.
      keepSeriesUp(call.store, call.customer.id);
      return board(call, selectTasks(call, call.sent));
    });

    addRecordPart(server, RecordDataType.tasks, {
      shownTo: { right: 'recordTasks', empty: { tasktab: { tasks: [] } } },
      read: ({ stay, stays, contact }, call) => {
        keepSeriesUp(call.store, call.customer.id);
        // When the record is opened for a stay, tasks linked only to the contact are left out.
        const own = stay ? [] : ownTasks.by(call, 'contactId', contact.id);
        const ofStays = stays.flatMap(({ id }) => ownTasks.by(call, 'stayId', id));
        // Sorted after the two lists are joined and converted, since `openFirst` compares tasks in
        // their displayed form.
        return { tasktab: { tasks: [...own, ...ofStays].map(taskShower(call)).sort(openFirst) } };
      },
    });

    addWorkEndpoints(server);
    addPlanning(server);
    addSavedFilters(server);
    addCalendar(server);
    addBulkUpdate(server);
    showTasksInJourney(server);
    addDetailEvents(server);
    addChecklistEvents(server);
    addTemplateEndpoints(server);
    addReminders(server);
  },
  sample: addSampleTasks,
};
