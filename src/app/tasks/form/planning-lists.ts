/*
 * Starts loading the planning lists and turns their rows into options with a value and a text for
 * select fields. It calls `inject`, so it must run in an injection context, such as a field
 * initializer. It returns at once; the options are computed signals that fill up as the rows
 * arrive.
 */
import { computed, inject } from '@angular/core';

import { withRows } from '../../core/requests/loaded-list';
import { UsersService } from '../../core/users.service';
import { TaskTemplateService } from '../task-template.service';

interface Choice {
  value: number | string;
  text: string;
}

/**
 * Loads the choices for the forms of tasks and task templates. `moreAnchors` adds dates on which due dates and reminders can
 * depend.
 */
export function injectPlanningLists(moreAnchors: () => Choice[] = () => []) {
  const { taskSurveys, taskTimeframe, taskDueAfter, taskReminderBefore } = inject(TaskTemplateService);
  const users = inject(UsersService);
  for (const list of [taskSurveys, taskTimeframe, taskDueAfter, taskReminderBefore]) list.load();
  users.getTaskDepartments();

  // "General" with the value 0 comes first and is there even before any department has loaded.
  const departments = computed((): Choice[] => [
    { value: 0, text: 'General' },
    ...users.taskDepartments
      .rows()
      .map((department) => ({ value: department.refDepartmentid, text: department.Description })),
  ]);
  // Only the first letter is changed, so "days" becomes "Days". An empty name stays empty.
  const timeframes = computed((): Choice[] =>
    taskTimeframe.rows().map(({ reftasktimetypeId, tasktimetype }) => ({
      value: reftasktimetypeId,
      text: tasktimetype.charAt(0).toUpperCase() + tasktimetype.slice(1),
    })),
  );
  // `moreAnchors` is called inside `computed`, so signals that it reads are tracked and the list
  // follows them. Its values may be strings, next to the numeric ids of the loaded anchors.
  const dueAnchors = computed((): Choice[] => [
    ...taskDueAfter
      .rows()
      .map((anchor) => ({ value: anchor.reftaskdynamicrelationId, text: anchor.taskdynamicrelation })),
    ...moreAnchors(),
  ]);
  const reminderAnchors = computed((): Choice[] => [
    ...taskReminderBefore
      .rows()
      .map((anchor) => ({ value: anchor.reftaskreminderrelationId, text: anchor.taskreminderrelation })),
    ...moreAnchors(),
  ]);
  return {
    checklists: taskSurveys,
    departments: withRows(users.taskDepartments, departments),
    timeframes: withRows(taskTimeframe, timeframes),
    dueAnchors: withRows(taskDueAfter, dueAnchors),
    reminderAnchors: withRows(taskReminderBefore, reminderAnchors),
  };
}

export type PlanningLists = ReturnType<typeof injectPlanningLists>;
