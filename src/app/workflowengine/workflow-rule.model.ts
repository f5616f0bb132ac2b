import type { Flag } from '../labels/label.model';

/** An automation rule of the customer, as lists name it. */
export interface WorkflowRule {
  transactionworkflowId: number;
  transactionworkflowname: string;
  active: Flag;
  /** 1: it starts when a value changes. */
  workflowtriggertypeId: number;
}
