import { RecordDataType } from '../../../src/app/records/open-record.model.ts';
import { may } from '../../../src/app/core/rights.model.ts';
import type { Area } from '../../platform/area.ts';
import { addRecordPart } from '../records/parts.service.ts';
import { board, tasksOf } from './board.service.ts';
import { addSampleTasks } from './sample.ts';

export const tasksArea: Area = {
  name: 'tasks',
  setUp(server) {
    // Every console asks for the tasks that need attention, also of users who have none to see.
    server.post('/tasks/get', 'everyone', (call) => (may(call.user, 'taskManager') ? board(call) : []));
    addRecordPart(server, RecordDataType.tasks, {
      shownTo: { right: 'recordTasks', empty: { tasktab: { tasks: [] } } },
      read: ({ stays }) => ({
        tasktab: {
          tasks: tasksOf(
            server.store,
            stays.map(({ id }) => id),
          ),
        },
      }),
    });
  },
  sample: addSampleTasks,
};
