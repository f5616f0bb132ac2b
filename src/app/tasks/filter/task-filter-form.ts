/*
 * Builds the form of a task filter and converts between the two. `showFilter` writes a filter into
 * the form and `filterOf` reads it back. They bridge two differences: the form holds dates as
 * objects where the filter has text, and it has two controls for users where the filter has only
 * `taskUsers`. `memberOptions` decides which of the two counts.
 */
import { FormGroup, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import { pickedDay } from '../../shared/dates/days';
import { optional, required } from '../../shared/forms/controls';
import { filledIn } from '../../shared/forms/sent-values';
import { enableWhen } from '../enable-when';
import { statusNames } from '../task.model';
import { Dates, MemberOption, ShowMe, Sort, type TaskFilter } from './task-filter.model';

const choices = <V>(...entries: [V, string][]) => entries.map(([value, text]) => ({ value, text }));

/**
 * `Object.entries` yields the statuses with string keys, which suits `taskStatusFilter`, a list of
 * strings.
 */
export const filterChoices = {
  showMe: choices<string>(
    [ShowMe.mine, 'My Tasks'],
    [ShowMe.myDepartments, 'Tasks of My Departments'],
    [ShowMe.madeByMe, 'Tasks I Created'],
    [ShowMe.nobodys, 'Tasks Nobody Is Responsible For'],
    [ShowMe.attention, 'Tasks That Need Attention'],
  ),
  statuses: choices(...Object.entries(statusNames)),
  dates: choices<string>(
    [Dates.overdue, 'Overdue'],
    [Dates.today, 'Due Today or Overdue'],
    [Dates.tomorrow, 'Due Tomorrow'],
    [Dates.coming, 'Due in the Next 7 Days'],
    [Dates.past, 'Due in the Last 7 Days'],
    [Dates.custom, 'Due Between'],
    [Dates.none, 'No Due Date'],
  ),
  sorts: choices<string>(
    [Sort.dueFirst, 'Due Date, Earliest First'],
    [Sort.dueLast, 'Due Date, Latest First'],
    [Sort.newest, 'Newest First'],
    [Sort.oldest, 'Oldest First'],
    [Sort.room, 'Room'],
    [Sort.status, 'Status'],
  ),
  taskFilterMemberOptions: choices<number>(
    [MemberOption.withTasks, 'Show only users with tasks in timeframe'],
    [MemberOption.all, 'Show all users'],
    [MemberOption.active, 'Show active users'],
    [MemberOption.chosen, 'Individual user selection'],
  ),
};

/** The form of a task filter. The controls have the names of the filter's fields. */
export function taskFilterForm() {
  const form = new FormGroup({
    generalFilter: optional<string[]>(),
    taskStatusFilter: optional<string[]>(),
    showArchived: optional<boolean>(),
    dateFilter: optional(),
    customStartDate: optional<DateTime>(),
    customEndDate: optional<DateTime>(),
    taskSort: optional(),
    confirmationNum: optional(Validators.maxLength(200)),
    nameSearch: optional(Validators.maxLength(200)),
    roomTypeId: optional<number>(),
    memberOptions: optional<number>(),
    taskUsers: optional<number[]>(),
    selectedUsers: required<number[]>(),
    taskDepartments: optional<number[]>(),
    building: optional<number[]>(),
    rooms: optional<number[]>(),
  });
  // With `memberOptions` 3, `selectedUsers` is enabled and `taskUsers` disabled; with any other
  // value, or none, it is the other way round. Without this the required `selectedUsers` would
  // keep the form invalid while its option isn't chosen.
  enableWhen(form, ({ dateFilter, memberOptions }) => ({
    customStartDate: dateFilter === Dates.custom,
    customEndDate: dateFilter === Dates.custom,
    taskUsers: memberOptions !== MemberOption.chosen,
    selectedUsers: memberOptions === MemberOption.chosen,
  }));
  return form;
}

type TaskFilterForm = ReturnType<typeof taskFilterForm>;

export function showFilter(form: TaskFilterForm, filter: TaskFilter): void {
  // Controls that the filter has no value for return to their default, and fields without a
  // control, such as `labels`, are ignored. Both user controls receive the same list. The reset
  // also emits, which makes the rules of `enableWhen` run for the new values.
  form.reset({
    ...filter,
    selectedUsers: filter.taskUsers,
    customStartDate: pickedDay(filter.customStartDate),
    customEndDate: pickedDay(filter.customEndDate),
  });
}

/** Converts the form into a filter. Fields that the form doesn't show are taken from the filter with which it was filled. */
export function filterOf(form: TaskFilterForm, started: TaskFilter): TaskFilter {
  // The raw value includes disabled controls, which keep their old contents. So the users and
  // dates that apply are chosen here again: with `dateFilter` "1", dates left over from "0" become
  // null.
  const { selectedUsers, taskUsers, customStartDate, customEndDate, ...values } = form.getRawValue();
  const isCustom = values.dateFilter === Dates.custom;
  // Keeps fields such as `selectedFilterId`. Fields with a control are left out, so that one the
  // user has cleared doesn't come back from the old filter. Labels are left out for the same
  // reason, and the caller adds the present ones.
  const others = Object.entries(started).filter(([name]) => !(name in form.controls) && name !== 'labels');
  return {
    ...Object.fromEntries(others),
    ...filledIn({
      ...values,
      taskUsers: values.memberOptions === MemberOption.chosen ? selectedUsers : taskUsers,
      customStartDate: isCustom ? customStartDate?.toISO() : null,
      customEndDate: isCustom ? customEndDate?.toISO() : null,
    }),
  };
}
