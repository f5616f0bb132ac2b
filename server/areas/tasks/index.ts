import { isOn } from '../../platform/read.ts';
import type { Area } from '../../platform/area.ts';
import { board } from './board.service.ts';
import { addSampleTasks } from './sample.ts';

export const tasksArea: Area = {
  name: 'tasks',
  setUp(server) {
    // Every console asks for the tasks that need attention, also of users who have none to see.
    server.post('/tasks/get', 'everyone', ({ user, customer }) =>
      isOn(user.security['taskManager']) ? board(server.store, customer.id) : [],
    );
  },
  sample: addSampleTasks,
};
