/*
 * Tests the rules that the forms of schedules, conditions, actions and placeholders keep, along
 * with the conversion of times to UTC, the usual status and the labels on offer. Most tables build
 * a group from a partial record, settle it and compare the sorted names of its invalid controls,
 * so a row shows everything that would prevent saving. The settle functions have to run before the
 * comparison, because they add the required rules.
 */
import type { AbstractControl } from '@angular/forms';

import { type Label, LabelValueType, ModuleId } from '../../../labels/label.model';
import { ConditionOperator } from '../../../posts/surveys/survey.model';
import { StayStatus } from '../../../records/stay-status.model';
import { conditionListErrors } from '../../rule-needs.model';
import {
  ActionType,
  DataType,
  TargetRecordType,
  type WorkflowAction,
  type WorkflowConfiguration,
  type WorkflowTimeTrigger,
  WorkflowTriggerType,
  type WorkflowValueTrigger,
} from '../../workflow-rule.model';
import { bracketsAround } from '../steps/condition-words';
import { createActionGroup, settleAction, unlinked } from './action-form';
import { createValueTriggerGroup, settleCondition } from './condition-form';
import { configurationGroup } from './part-form';
import { filterLabels, sqlLabels } from './rule-labels';
import { usualStatus } from './status-condition';
import { createTimeTriggerGroup, sentTimeTrigger, settleTimeTrigger } from './time-trigger-form';

const { yesNo, number, date, user } = LabelValueType;
const { any, changed, equal, between } = ConditionOperator;
const { valueChange, time } = WorkflowTriggerType;

/** The invalid fields, which prevent saving, in the order in which the card names them. */
const lacking = ({ controls }: { controls: Record<string, AbstractControl> }) =>
  Object.keys(controls)
    .filter((name) => controls[name]!.invalid)
    .sort()
    .join(' ');

/** Validates each control, as Angular does when a field is displayed. */
function drawn<Group extends { controls: Record<string, AbstractControl> }>(group: Group): Group {
  // createActionGroup adds the rules for staticrecordId after the control exists, and Angular
  // doesn't apply added validators until the next update. Without this step, a stored 0 would
  // still count as valid.
  for (const control of Object.values(group.controls)) control.updateValueAndValidity();
  return group;
}

describe('a schedule lists its invalid fields and sends its times', () => {
  // The rows spread this first, so that a later member can replace one of its values, as the
  // interval of 0 does.
  const daily = { intervaltime: 1, intervaltimetypeId: 3 };
  const fixed = { startdatestatic: '2024-01-15', enddatestatic: '2024-02-01' };
  const times = { starttimestatic: '09:00:00', endtimestatic: '10:00:00' };

  // While none of several alternatives is filled, all of them are reported. The later rows show
  // that one is enough: fixed days with times need no field or label, and weekdays with a time
  // need no interval. A new schedule on a field needs an offset, but a stored one, which has a
  // workflowtimetriggerId, does not. An offset of 0.5 is an error only while fixed days don't hide
  // it.
  it.each<[string, Partial<WorkflowTimeTrigger>, string]>([
    [
      'blank',
      {},
      'enddatestatic endtimestatic intervaldays intervaltime intervaltimetypeId startDateOffsetTypeId ' +
        'startdatefieldId startdatelabelId startdateoffset startdatestatic starttimestatic',
    ],
    ['an interval without its unit', { intervaltime: 2, ...fixed, ...times }, 'intervaltimetypeId'],
    ['an interval of nothing', { ...daily, intervaltime: 0, ...fixed, ...times }, 'intervaltime'],
    ['fixed days without times', { ...daily, ...fixed }, 'endtimestatic starttimestatic'],
    ['weekdays and a time', { intervaldays: ['Monday'], ...times }, ''],
    ['a new one on a field', { ...daily, startdatefieldId: 202 }, 'startDateOffsetTypeId startdateoffset'],
    ['on the day itself', { ...daily, startdatelabelId: 6, startdateoffset: 0, startDateOffsetTypeId: 3 }, ''],
    ['a stored one without offset', { ...daily, workflowtimetriggerId: 1, startdatefieldId: 202 }, ''],
    ['only an end', { ...daily, workflowtimetriggerId: 1, enddatefieldId: 203 }, 'startdatefieldId startdatelabelId'],
    [
      'half a day',
      { ...daily, startdatefieldId: 202, startdateoffset: 0.5, startDateOffsetTypeId: 3 },
      'startdateoffset',
    ],
    ['a wrong offset that fixed days hide', { ...daily, ...fixed, ...times, startdateoffset: 0.5 }, ''],
    ['a query of spaces', { ...daily, ...fixed, ...times, triggersql: ' ' }, 'triggersql'],
  ])('invalid fields: %s', (_, given, expected) => {
    // Each row gets a name, so that the result can't depend on a missing one.
    const group = drawn(createTimeTriggerGroup({ workflowtimetriggername: 'Name', ...given }));
    settleTimeTrigger(group);
    expect(lacking(group)).toBe(expected);
  });

  // New York is 5 hours behind UTC in January, so 09:30 is sent as 14:30 and 23:30 moves to the
  // next day. In July it is 4 hours behind: a day without a time is sent as 16:00 UTC, which is
  // noon there. Auckland is 13 hours ahead in January, so 09:30 falls on the day before. The last
  // row has a time without a day: 04:00 less 5:30 hours is 22:30.
  it.each([
    ['America/New_York', '2024-01-15', '09:30', '2024-01-15T14:30:00.000Z', '14:30:00'],
    ['America/New_York', '2024-01-15', '23:30', '2024-01-16T04:30:00.000Z', '04:30:00'],
    ['America/New_York', '2024-07-04', null, '2024-07-04T16:00:00.000Z', null],
    ['Pacific/Auckland', '2024-01-15', '09:30', '2024-01-14T20:30:00.000Z', '20:30:00'],
    ['Asia/Kolkata', null, '04:00', null, '22:30:00'],
  ])('converts %s, %s at %s to UTC', (zone, day, clock, startdatestatic, starttimestatic) => {
    const group = createTimeTriggerGroup({ startdatestatic: day, starttimestatic: clock });
    expect(sentTimeTrigger(group, zone)).toMatchObject({ startdatestatic, starttimestatic });
  });

  it('has its start time as end time until the user enters another end', () => {
    const group = createTimeTriggerGroup({ ...daily, ...fixed, ...times });
    settleTimeTrigger(group);
    expect(group.value.endtimestatic).toBe('10:00');
    // Settling alone has kept the stored end of 10:00. A new start moves the end along, since no
    // user has entered an end in this group.
    group.controls.starttimestatic.setValue('08:00');
    expect(group.value.endtimestatic).toBe('08:00');
  });
});

// What counts is whether the runs can reach the arrival or the departure. A single run before or
// on the arrival expects reserved. From 14 days before, the schedule stays with reserved if it
// ends 7 days before the arrival, but repeated on Mondays without an end it goes on past the
// arrival and expects checkedIn. Only a start after the departure gives checkedOut.
it.each<[status: string, schedule: Partial<Parameters<typeof usualStatus>[0]>]>([
  ['reserved', { startName: 'Arrival', startdateoffset: -1 }],
  ['reserved', { startName: 'Arrival' }],
  ['reserved', { startName: 'Arrival', startdateoffset: -14, endName: 'Arrival', enddateoffset: -7 }],
  ['checkedIn', { startName: 'Arrival', startdateoffset: -14, intervaldays: ['Monday'] }],
  ['checkedIn', { startName: 'Arrival', startdateoffset: -1, endName: 'Departure' }],
  ['checkedIn', { startName: 'Arrival', startdateoffset: 2 }],
  ['checkedIn', { startName: 'Departure', startdateoffset: -1 }],
  ['checkedIn', { startName: 'Departure' }],
  ['checkedIn', { startName: 'Birthday' }],
  ['checkedOut', { startName: 'Departure', startdateoffset: 1 }],
  ['checkedOut', { startName: 'Departure', startdateoffset: 1, endName: 'Departure', enddateoffset: 30 }],
])('the usual status is "%s" while a schedule runs with %j', (status, schedule) => {
  // Fills the members that a row leaves out. The row is spread last, so its own values win.
  const blank = { endName: undefined, startdateoffset: null, enddateoffset: null, intervaldays: null };
  expect(usualStatus({ startName: undefined, ...blank, ...schedule })).toBe(
    StayStatus[status as keyof typeof StayStatus],
  );
});

describe('a condition', () => {
  // The old value may be anything and needs no entry, so a row reports only what its new value
  // lacks, unless it replaces the old operator.
  const compares = (newvalueoperatorId: number | null, more: Partial<WorkflowValueTrigger> = {}) => ({
    changedlabelId: 1,
    oldvalueoperatorId: any,
    newvalueoperatorId,
    ...more,
  });

  // A 0 counts as an entered value: between 0 and nothing lacks only the maximum, and a stored 0
  // is a valid "no", while a missing answer is reported. The value type decides which control is
  // named, e.g. newvaluenumber for a number and newvalueuserId for a user. Value type 11 needs no
  // value to compare.
  it.each<[string, Partial<WorkflowValueTrigger>, number | null, string]>([
    ['blank', {}, null, 'changedfieldId changedlabelId valuesql'],
    ['a query alone', { valuesql: 'SELECT 1' }, null, ''],
    ['a query of spaces', { valuesql: ' \n' }, null, 'valuesql'],
    ['no operator', compares(null), number, 'newvaluenumber newvalueoperatorId'],
    ['changed', compares(changed), number, ''],
    ['between 0 and nothing', compares(between, { newvaluenumber: 0 }), number, 'newvaluenumbermax'],
    ['between 5 and 3', compares(between, { newvaluenumber: 5, newvaluenumbermax: 3 }), number, 'newvaluenumbermax'],
    ['between 5 and 5', compares(between, { newvaluenumber: 5, newvaluenumbermax: 5 }), number, ''],
    ['more than 5', compares(ConditionOperator.greater, { newvaluenumber: 5, newvaluenumbermax: 3 }), number, ''],
    ['was between', compares(any, { oldvalueoperatorId: between }), date, 'oldvaluedate oldvaluedatemax'],
    ['neither yes nor no', compares(equal), yesNo, 'newvaluebool'],
    ['no', compares(equal, { newvaluebool: 0 }), yesNo, ''],
    ['a user', compares(equal), user, 'newvalueuserId'],
    ['a picture', compares(equal), 11, ''],
  ])('invalid fields: %s', (_, given, valueType, expected) => {
    const group = createValueTriggerGroup(given);
    // Each row is treated as the first one, so connectorId can't appear among the names.
    settleCondition(group, true, valueType, valueChange);
    expect(lacking(group)).toBe(expected);
  });

  it('requires a connector after the first row, and no old value in a time rule', () => {
    const group = createValueTriggerGroup(compares(any, { oldvalueoperatorId: null }));
    // The row has no operator for the old value, but with the trigger type time only the connector
    // is reported.
    settleCondition(group, false, number, time);
    expect(lacking(group)).toBe('connectorId');
  });

  const row = (numberopenbrackets: number, numberclosebrackets: number, newvalueoperatorId: number = equal) => ({
    numberopenbrackets,
    numberclosebrackets,
    newvalueoperatorId,
  });

  // A rule for changed values needs a row with the operator changed, but the row with goal 1 has
  // no conditions and passes. For brackets only the totals matter: 2 opened and 1 closed don't
  // match, while 1 closed and then 1 opened do.
  it.each([
    ['nothing changes', [row(0, 0)], valueChange, null, ['missingChangedOperator']],
    ['a record is created', [], valueChange, 1, []],
    ['a bracket stays open', [row(2, 0), row(0, 1)], time, null, ['bracketCountMismatch']],
    ['brackets are only counted', [row(0, 1, changed), row(1, 0)], valueChange, 2, []],
  ])('errors of all rows together: %s', (_, rows, triggerType, goal, expected) => {
    const errors = Object.entries(conditionListErrors(rows, triggerType, goal));
    // The result holds a flag for each kind of error. Only the names of the raised flags are
    // compared.
    expect(errors.flatMap(([name, isSo]) => (isSo ? name : []))).toEqual(expected);
  });

  it('shows the brackets that are open around each row', () => {
    // Writes ( for a bracket that opens at the row, ) for one that closes there, () for both and |
    // for one that runs past. The bracket of the first row passes the second, which opens and
    // closes its own, and ends at the third. The third row asks for two closing brackets, but only
    // one is still open, so one is drawn.
    const pieces = bracketsAround([row(1, 0), row(1, 1), row(0, 2), row(0, 0)]).map((brackets) =>
      brackets.map(({ opens, closes }) => (opens ? '(' : '') + (closes ? ')' : '') || '|').join(' '),
    );
    expect(pieces).toEqual(['(', '| ()', ')', '']);
  });
});

describe('an action', () => {
  // Fills what the actions have in common, so that a row reports only what its action type needs
  // in addition.
  const does = (workflowactiontypeId: number, more: Partial<WorkflowAction> = {}) => ({
    workflowactionname: 'Name',
    targetrecordtypeId: TargetRecordType.own,
    moduleId: ModuleId.stay,
    datatypeId: DataType.entered,
    workflowactiontypeId,
    ...more,
  });

  // With a query as data type, datasql is needed in place of the template. A label first needs
  // addTag: 1 then asks for targetvaluenumber, and 0 asks for nothing more. A field action without
  // a value is valid, because it empties the field. Record number 0 is an error only for a fixed
  // record. For another target it is cleared.
  it.each<[string, Partial<WorkflowAction>, string]>([
    ['blank', {}, 'moduleId targetrecordtypeId workflowactionname workflowactiontypeId'],
    ['a task', does(ActionType.task), 'tasktemplateId'],
    ['a task, its choice still hidden', does(ActionType.task, { datatypeId: null }), 'datatypeId tasktemplateId'],
    ['a task from a query', does(ActionType.task, { datatypeId: DataType.query }), 'datasql'],
    ['a task from a written query', does(ActionType.task, { datatypeId: DataType.query, datasql: 'SELECT 1' }), ''],
    ['a fixed record', does(22, { targetrecordtypeId: TargetRecordType.fixed }), 'staticrecordId'],
    ['a label', does(ActionType.label, { tagId: 1 }), 'addTag'],
    ['a label added', does(ActionType.label, { tagId: 1, addTag: 1 }), 'targetvaluenumber'],
    ['a label removed', does(ActionType.label, { tagId: 1, addTag: 0 }), ''],
    ['a field emptied', does(ActionType.field, { targetfieldId: 204 }), ''],
    ['a schedule', does(ActionType.defaultSchedule), 'addinvoiceitemscheduler'],
    ['a payment request', does(14), 'customermessageId'],
    ['record number 0', does(22, { targetrecordtypeId: TargetRecordType.fixed, staticrecordId: 0 }), 'staticrecordId'],
    ['record number 0, hidden', does(22, { staticrecordId: 0 }), ''],
  ])('invalid fields: %s', (_, given, expected) => {
    // The order matters: dropMistakes clears only a control that already counts as invalid, so the
    // controls are validated before the action is settled.
    const group = drawn(createActionGroup(given));
    settleAction(group, number);
    expect(lacking(group)).toBe(expected);
  });

  it('sends no module if it has no record', () => {
    const group = createActionGroup(does(20, { targetrecordtypeId: TargetRecordType.none }));
    settleAction(group, null);
    // Reads value and not getRawValue, which would still contain the disabled moduleId.
    expect(group.value).not.toHaveProperty('moduleId');
  });

  it('is copied with its values, but without its ids', () => {
    const configuration = {
      transactionworkflowconfigurationId: 8,
      multiSelect: 1,
      values: [1],
      dataOptions: [{ id: 1, value: 'a' }],
    };
    const configHintAction = [configuration as WorkflowConfiguration];
    // Both ids, 7 of the action and 8 of its configuration, have to be null in the copy.
    const source = createActionGroup(does(ActionType.task, { workflowactionId: 7, configHintAction }));
    const { actionConfig, ...values } = source.getRawValue();
    // Compares all raw values at once, so the test also fails if the copy loses any other member,
    // such as labelName or the choice [1].
    expect(unlinked(source).getRawValue()).toEqual({
      ...values,
      workflowactionId: null,
      actionConfig: [{ ...actionConfig[0], transactionworkflowconfigurationId: null }],
    });
  });
});

// Validators.required rejects null and an empty array, but accepts an array with one blank entry.
// The fourth row is valid because its placeholder isn't a choice, and the last because it isn't
// required.
it.each<[Partial<WorkflowConfiguration>, boolean]>([
  [{ required: 1, multiSelect: 1, values: [] }, false],
  [{ required: 1, singleSelect: 1, values: null }, false],
  [{ required: 1, multiSelect: 1, values: [''] }, true],
  [{ required: 1, values: null }, true],
  [{ multiSelect: 1, values: [] }, true],
])('a placeholder with the settings %j is valid: %s', (given, isValid) => {
  expect(configurationGroup(given).valid).toBe(isValid);
});

// A stay also offers the labels of its room and building, and a room those of its building. Floor
// belongs to both stay and room but is offered once, under the module asked for. Pet, whose
// isguestinstance is 1, is left out for contacts. Gym comes from the additionalInfo of View.
// Urgent belongs to tasks and is offered in none of these cases.
it.each([
  [ModuleId.stay, false, ['Floor - Resident', 'Pet - Resident', 'View - Room', 'Gym - Building']],
  [ModuleId.stay, true, ['Floor - Resident', 'View - Room', 'Gym - Building']],
  [ModuleId.room, false, ['Floor - Room', 'View - Room', 'Gym - Building']],
  [undefined, false, []],
])('offers labels of module %s and its parent modules (contacts only: %s)', (module, isAboutContacts, expected) => {
  const labels = [
    { tagId: 1, tagName: 'Pet', moduleId: [ModuleId.stay], isguestinstance: 1 },
    { tagId: 2, tagName: 'Floor', moduleId: [ModuleId.room, ModuleId.stay] },
    { tagId: 3, tagName: 'Urgent', moduleId: [ModuleId.task] },
    {
      tagId: 4,
      tagName: 'View',
      moduleId: [ModuleId.room],
      buildingstructure: 1,
      additionalInfo: [{ tagId: 5, tagName: 'Gym' }],
    },
  ] as Label[];
  // The given guestAlt appears as the second part of a stay's labels, as in Floor - Resident.
  const offered = filterLabels(sqlLabels(labels, { guestAlt: 'Resident' }), module, isAboutContacts);
  expect(offered.map(({ tagName }) => tagName)).toEqual(expected);
});
