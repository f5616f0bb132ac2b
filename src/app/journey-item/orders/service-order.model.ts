import { sum } from '../../shared/money/money.model';

/** A service that can be ordered. */
export interface OrderableService {
  ServiceItemID: number;
  ServiceName: string;
  /** None: it has no fixed price. */
  ServiceValue?: number | null;
  hasOptions: boolean | number;
  /** 1: its orders are charged. */
  createinvoiceitem?: number | null;
}

export interface OrderableOption {
  serviceItemOptionId?: number;
  name: string;
  /** What it adds to the price. */
  value: number;
  selected?: boolean;
}

export interface ServiceOrder {
  serviceItemId: number;
  orderQty: 1;
  /** With two decimals. */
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

/** What is free isn't charged, nor what has no fixed price. */
export const isCharged = (service: ChosenService): boolean =>
  Boolean(service.createinvoiceitem) && typeof service.ServiceValue === 'number' && Number(orderValue(service)) > 0;
