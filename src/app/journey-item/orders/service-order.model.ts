import { sum } from '../../shared/money/money.model';

/** A service that can be ordered. */
export interface OrderableService {
  ServiceItemID: number;
  ServiceName: string;
  /** The price. Missing if the service has no fixed price. */
  ServiceValue?: number | null;
  hasOptions: boolean | number;
  /** 1: orders of this service are added to the guest's charges. */
  createinvoiceitem?: number | null;
}

export interface OrderableOption {
  serviceItemOptionId?: number;
  name: string;
  /** The amount that the option adds to the price. */
  value: number;
  selected?: boolean;
}

export interface ServiceOrder {
  serviceItemId: number;
  orderQty: 1;
  /** The price, with two decimals. */
  orderValue: string;
  orderStatus: 0;
  specialInstructions?: string;
  itemOptions: OrderableOption[];
  orderETA: string;
}

export interface ChosenService extends OrderableService {
  options: OrderableOption[];
  specialRequest?: string | null;
}

export const tickedOptions = ({ options }: ChosenService): OrderableOption[] =>
  options.filter(({ selected }) => selected);

export const orderValue = (service: ChosenService): string =>
  sum([service.ServiceValue ?? 0, ...tickedOptions(service).map(({ value }) => value)]).toFixed(2);

/** Whether an order with a price creates its charge. Services without a fixed price don't, whatever their options cost. */
export const isCharged = ({ createinvoiceitem, ServiceValue }: OrderableService): boolean =>
  Boolean(createinvoiceitem) && typeof ServiceValue === 'number';
