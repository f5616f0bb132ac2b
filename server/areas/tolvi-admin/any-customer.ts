import { customers } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';

/** The field for the id of any customer. Only for requests of super-admins. */
export const anyCustomerId = field.id().must('a customer', (id, { store }) => customers(store).get(id));
