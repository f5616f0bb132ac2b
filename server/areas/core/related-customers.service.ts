import { type Customer, customers } from '../../platform/accounts.ts';
import type { Store } from '../../platform/store.ts';

const headOf = ({ id, masterCustomerId }: Customer) => masterCustomerId ?? id;

/** The others of a customer's group: its master, and all that have the same. */
export const relatedCustomers = (store: Store, customer: Customer): Customer[] =>
  customers(store).filter((other) => other.id !== customer.id && headOf(other) === headOf(customer));
