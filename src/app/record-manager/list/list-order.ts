import type { OrderType, RecordOrder } from '../../records/filters/record-filters.model';

/** The field by which a list is sorted, and the direction. */
export interface ListOrder {
  orderBy: RecordOrder;
  orderType: OrderType;
}

export interface OrderChoice {
  value: RecordOrder;
  name: string;
}
