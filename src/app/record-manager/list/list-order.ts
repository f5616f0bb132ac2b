import type { OrderType, RecordOrder } from '../../records/filters/record-filters.model';

/** By what a list is sorted, and which way. */
export interface ListOrder {
  orderBy: RecordOrder;
  orderType: OrderType;
}

export interface OrderChoice {
  value: RecordOrder;
  name: string;
}
