import type { LabelFilter } from '../label-filter/label-filter.model';

/** An icon that stands with the buildings whose yes/no label `value` is on. */
export interface IconItem {
  value?: number | null;
  description?: string | null;
  /** The name of an uploaded image. */
  icon?: string | null;
}

export interface FrequencyItem {
  name: string;
  invoiceitemscheduleId: number | null;
}

/** A setting of the widget, or an entry of its mapping. The server says which there are. */
export interface BookingWidgetOption {
  bookingwidgetconfigname: string;
  bookingwidgetconfigdescription?: string;
  propertyname: string;
  optionType:
    | 'document'
    | 'message'
    | 'text'
    | 'number'
    | 'guestlabellist'
    | 'frequency'
    | 'label'
    | 'labellist'
    | 'labelfilter'
    | 'iconlist'
    | null;
  /** Fixed choices. */
  options?: string[] | null;
  /** The kind of label that an entry takes. */
  moduleId?: number;
  value?: string | number | number[] | LabelFilter | FrequencyItem | null;
  values?: (number | IconItem | FrequencyItem | null)[] | null;
  /** There once the customer has stored a value. */
  lnkbookingwidgetconfigcustomerId?: number;
}

export interface RateTypeDescription {
  ratetypeId: number;
  ratetypename: string;
  description: string | null;
  invoiceitemtemplateId: number | null;
}
