import { type Customer, customers } from '../../platform/accounts.ts';
import type { Store } from '../../platform/store.ts';

const headOf = ({ id, masterCustomerId }: Customer) => masterCustomerId ?? id;

/** The other customers of the same group: the master customer and all that belong to it. */
export const relatedCustomers = (store: Store, customer: Customer): Customer[] =>
  customers(store).filter((other) => other.id !== customer.id && headOf(other) === headOf(customer));
