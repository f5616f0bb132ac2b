import { ActionType } from '../../../../../src/app/automation/workflow-rule.model.ts';
import type { Perform } from './action-call.ts';
import {
  addCharge,
  chargeCards,
  createDueInvoices,
  createInvoices,
  removeUnbilledItems,
  repriceItems,
  scheduleByRoom,
  sendInvoices,
  syncInvoice,
} from './bill.ts';
import { setField, setLabel } from './change-record.ts';
import { createTask } from './create-task.ts';
import { orderService } from './order-service.ts';
import { requestPayment, sendMessage } from './send-message.ts';

/** The function for each action type. `metadata.ts` explains why some types are missing. */
export const performers: Record<number, Perform | undefined> = {
  [ActionType.label]: setLabel,
  [ActionType.task]: createTask,
  [ActionType.field]: setField,
  [ActionType.message]: sendMessage,
  8: sendMessage,
  9: orderService,
  10: addCharge,
  11: createInvoices,
  12: chargeCards,
  13: sendInvoices,
  14: requestPayment,
  15: removeUnbilledItems,
  16: repriceItems,
  [ActionType.defaultSchedule]: scheduleByRoom,
  20: createDueInvoices,
  [ActionType.withoutData]: syncInvoice,
};
