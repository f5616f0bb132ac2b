import type { Task } from '../task.model';
import { handedOverValues, storedValues, taskForm, taskModel, type TaskValues, templateLink } from './task-form';

function sent(values: Partial<TaskValues>, stored?: Task) {
  const form = taskForm();
  form.patchValue(values);
  return taskModel(form.getRawValue(), stored, 7);
}

// These dates are close to the changes of daylight saving time in New York and Auckland.
test.each(['2030-03-10T03:30:00-04:00', '2030-11-03T23:30:00-05:00', '2030-04-07T00:15:00+13:00'])(
  'a task that is due at %s is saved with unchanged dates',
  (duedate) => {
    const reminderDate = '2030-01-01T23:45:00-05:00';
    const task = { duedate, reminderDate, fullUsers: [], schedule: { endDate: '2030-12-24' } } as unknown as Task;
    const model = sent(storedValues(task), task);
    expect([model.dueDate, model.reminderDate].map((moment) => Date.parse(moment!))).toEqual(
      [duedate, reminderDate].map(Date.parse),
    );
    expect(model.schedule!.endDate).toMatch(/^2030-12-24T00:00:00/);
  },
);

test("a task from a guest's request gets its text, and its time as the due date unless that has passed", () => {
  const timestamp = new Date(2024, 4, 3, 21, 5).toISOString();
  const wanted = new Date(2124, 4, 4, 9, 0).toISOString();
  const given = (requestTime: string) =>
    handedOverValues({ type: 'order', guest: {}, order: { id: 1, timestamp, message: 'Towels', requestTime } });
  const model = sent(given(wanted));
  expect([model.issueDesc, Date.parse(model.dueDate!)]).toEqual(['05/03/2024 @ 09:05 pm | Towels', Date.parse(wanted)]);
  expect(given(timestamp)).toMatchObject({ dueDate: null, dueTime: null });
});

test.each([
  ['departure', null, { linkGuest: true, customerTabletId: null }],
  ['after', null, { linkGuest: false }],
  ['after', 5, {}],
] as const)(
  'with a template that repeats until "%s", and the selected stay %s, the link becomes %o',
  (endType, stay, link) => {
    expect(templateLink({ schedule: { endType } }, { customerGuestInstanceId: stay })).toEqual(link);
  },
);
