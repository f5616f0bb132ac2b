import { customers } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';

/** The customer whom an operator acts upon. */
export const anyCustomerId = field.id().must('a customer', (id, { store }) => customers(store).get(id));
