import type { LabelFilter } from '../label-filter/label-filter.model';

/** An icon for buildings whose yes/no label `value` is on. */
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

/** A setting of the widget or an entry of its mapping. The server defines which exist. */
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
  /** The options, if the setting has a fixed list. */
  options?: string[] | null;
  /** The module whose labels can be chosen. */
  moduleId?: number;
  value?: string | number | number[] | LabelFilter | FrequencyItem | null;
  values?: (number | IconItem | FrequencyItem | null)[] | null;
  /** Set if the customer has stored a value. */
  lnkbookingwidgetconfigcustomerId?: number;
}

export interface RateTypeDescription {
  ratetypeId: number;
  ratetypename: string;
  description: string | null;
  invoiceitemtemplateId: number | null;
}
