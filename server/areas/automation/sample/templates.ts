import { ConfigurationType, RecordSet } from '../../../../src/app/automation/workflow-rule.model.ts';
import { InvoiceStatus } from '../../../../src/app/invoices/invoice.model.ts';
import { ModuleId } from '../../../../src/app/labels/label.model.ts';
import { ConditionOperator } from '../../../../src/app/posts/surveys/survey.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { houseRuleName } from '../../invoices/room-billing/room-schedules.service.ts';
import { metadata } from '../metadata.ts';
import { action, andIs, changes, daily, days, Field, statusBecomes, stayRule } from '../rule-parts.ts';

/** For the catalogue and for the sample property. `message` names the letter, or has its id. */
export const overdueReminder = (message: object) =>
  stayRule('Remind of an overdue invoice', 'Writes to the payee three days after the due date.', {
    workflowengineobjectId: 5,
    workflowenginerecordId: 7,
    singleexecution: 1,
    timeTriggers: [
      {
        ...daily,
        workflowtimetriggername: 'Three days after the due date',
        startdatefieldId: Field.dueDate,
        startdateoffset: 3,
        startDateOffsetTypeId: days,
        starttimestatic: '09:00',
        endtimestatic: '09:00',
      },
    ],
    // Guests who never received the invoice get no reminder.
    valueTriggers: [
      andIs({ connectorId: null, changedfieldId: Field.invoiceStatus, newvaluelist: InvoiceStatus.pastDue }),
    ],
    actions: [action('Send the reminder', 13, { moduleId: ModuleId.invoice, ...message })],
  });

/** For the catalogue and for the sample property. `task` names the task template, or has its id. */
export const departureClean = (task: object, ...others: object[]) =>
  stayRule('Cleaning task when a guest checks out', 'Housekeeping hears of a free room at once.', {
    valueTriggers: statusBecomes(StayStatus.checkedOut),
    actions: [action('Departure clean', 'task', { ...task, ifNotExists: 1 }), ...others],
  });

/**
 * Templates for all customers. Labels, messages and task templates belong to a customer, so templates contain only their names.
 */
export const sampleTemplates = [
  stayRule('Thank a guest after check-out', 'Sends a message of your choice once the guest has left.', {
    valueTriggers: statusBecomes(StayStatus.checkedOut),
    actions: [action('Send the thank-you', 'message', { customermessageDescription: 'Thank you' })],
  }),
  departureClean({ templatename: 'Departure clean' }),
  stayRule(
    houseRuleName,
    'Guests who were imported, or booked before their room had a price, are billed by its rates. Deposits and fees count as ' +
      'paid if they were due more than a week before the import, or before the price began.',
    {
      // Only once, because a later run would also bill who stays on in a shared room that is charged already.
      singleexecution: 1,
      timeTriggers: [
        {
          workflowtimetriggername: 'Every morning',
          intervaldays: metadata.refintervalday.map(({ intervaldayname }) => intervaldayname),
          starttimestatic: '05:00',
          endtimestatic: '05:00',
        },
      ],
      valueTriggers: [andIs({ connectorId: null, changedfieldId: Field.status, newvaluelist: StayStatus.checkedIn })],
      actions: [action('Bill by the rates of the room', 'defaultSchedule', { addinvoiceitemscheduler: 1 })],
    },
  ),
  stayRule('Charge for a pet', 'Adds an item to the bill and flags the stay when a pet is entered.', {
    // "Empty before" means that only the first pet is charged, not a change to another one.
    valueTriggers: [changes({ changedLabelName: 'Pet', oldvalueoperatorId: ConditionOperator.empty })],
    actions: [
      action('Add the pet fee', 10, { invoiceitemtemplatename: 'Pet fee' }),
      action('Flag the stay', 'label', { labelName: 'Deep Clean', addTag: 1 }),
    ],
  }),
  stayRule('Call back after a poor score', 'For a survey answer of 2 or less. Choose the question under "Group".', {
    workflowenginerecordId: RecordSet.surveyAnswer,
    goalaactionId: 1,
    valueTriggers: [
      andIs({
        connectorId: null,
        changedfieldId: Field.score,
        newvalueoperatorId: ConditionOperator.atMost,
        newvaluenumber: 2,
      }),
    ],
    actions: [action('Call the guest', 'task', { templatename: 'Welcome call' })],
  }),
  overdueReminder({ customermessageDescription: 'Late payment notice' }),
  stayRule('Weekly task for marked rooms', 'Every Monday, a task for each room that carries a label of your choice.', {
    workflowengineobjectId: 4,
    workflowenginerecordId: 4,
    timeTriggers: [
      {
        workflowtimetriggername: 'Monday morning',
        intervaldays: ['Monday'],
        starttimestatic: '07:00',
        endtimestatic: '07:00',
        triggersql: 'SELECT roomId FROM room_labels WHERE labelId IN ([marks])',
        timeTriggerConfig: [
          {
            configurationId: 'marks',
            configurationname: 'Labels',
            configurationdescription: 'The labels that mark a room',
            configurationtypeId: ConfigurationType.labels,
            multiSelect: 1,
            required: 1,
            values: [],
            templateLabelName: 'Accessible',
          },
        ],
      },
    ],
    actions: [
      action('Make the task', 'task', {
        moduleId: ModuleId.room,
        guestinstance: 0,
        templatename: 'Room inspection',
      }),
    ],
  }),
];
