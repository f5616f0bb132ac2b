import type { Flag } from '../labels/label.model.ts';

/** The rate type "Fee". Only this one has sub types. */
export const feeRateType = 3;

/** What happens if a new rate overlaps an existing one: it is refused, or the existing one is shortened. */
export const overlapModes = [
  { value: 'noOverlap', text: 'Update without overlap' },
  { value: 'shorten', text: 'Adjust existing overlapping rates ' },
] as const;
export type OverlapMode = (typeof overlapModes)[number]['value'];

/** The limits of a rate, in days. `sentAs` is the field's name in the request that changes it. */
export const rateLimits = [
  { name: 'minBookingWindow', sentAs: 'minbookingwindow', caption: 'Earliest Booking Window' },
  { name: 'maxBookingWindow', sentAs: 'maxbookingwindow', caption: 'Latest Booking Window' },
  { name: 'minStayLength', sentAs: 'minstaylength', caption: 'Minimum Stay Length' },
  { name: 'maxDownDays', sentAs: 'maxdaysdown', caption: 'Down Days' },
] as const;
export type RateLimit = (typeof rateLimits)[number];

/** The values that a rate takes from its template. */
interface RatePreset {
  description?: string | null;
  ratetypeId?: number | null;
  ratesubtypeId?: number | null;
  pricetypeId?: number | null;
  price?: number | null;
  invoiceItemTemplateId?: number | null;
  invoiceItemScheduleId?: number | null;
  optional?: Flag;
  isExpense?: Flag;
  buildings?: number[];
}

export interface RateTemplate extends RatePreset {
  ratetemplateId?: number | string;
  ratetemplatename: string;
}

/** A price for a unit or a stay during a period. */
export interface Rate extends RatePreset, Partial<Record<RateLimit['name'], number | null>> {
  rateId?: number;
  /** The rates that an operation applies to. */
  rateIds?: number[];
  ratetemplateId?: number | string | null;
  ratetypename?: string;
  pricetypename?: string;
  startdate?: string | null;
  enddate?: string | null;
  mode?: OverlapMode;
  roomTypeId?: number | null;
  customertabletId?: number;
  locationNumber?: string;
  /** The unit's occupancy in percent. */
  occupancy?: number;
  /** The rate grid uses an empty text for "no company". */
  companyId?: number | '' | null;
  companyName?: string | null;
  discounttemplateId?: number | '' | null;
  discountTemplate?: { discounttemplateId: number | null };
  payorId?: number | null;
  contactName?: string | null;
  assignedguestinstanceId?: number | null;
  assignedRecord?: string | null;
  editable?: Flag;
}

/** The record whose rates are shown: a stay or a room. With `tagId`, only the rates of that financial label. */
export interface RateContext {
  customerguestinstanceId?: number | null;
  customertabletId?: number | null;
  tagId?: number;
  /** Initial values for a new rate. */
  rateTypeId?: number | null;
  priceTypeId?: number | null;
  companyId?: number | null;
  expense?: Flag;
}

/** The rates of a building's units of one type with the same company and period. Units without a rate form a group too. */
export interface RateGroup {
  group: {
    /** The values that all rates of the group share. `price` is missing if the rates differ. */
    common: Rate & {
      building: { tagvalueId: number; valuename: string };
      roomTypeName?: string;
      unitCount: number;
      rateIds: number[];
    };
    individual: Rate[];
  };
}

export interface RatePage {
  allGroups: RateGroup[];
  totalCount: number;
}

export interface RateFilter {
  ratetypeId: number | null;
  ratesubtypeId: number | null;
  roomTypeId: number | null;
  pricetypeId: number | null;
  state: string | null;
  cities: string[] | null;
  countryId: number | null;
  buildings: number[];
  companyId: number | null;
  baseroom: boolean;
  startdate: string | null;
  enddate: string | null;
  savedguestfiltername?: string;
}

export interface SavedRateFilter {
  savedguestfiltername: string;
  /** A `RateFilter` as JSON text. */
  savedguestfilterobject: string;
}

export interface RateLocation {
  state: string | null;
  city: string | null;
  countryId: number | null;
}

type Timed = Pick<Rate, 'ratetypeId' | 'companyId' | 'assignedguestinstanceId' | 'startdate' | 'enddate'>;

/** Whether two rates overlap: they have the same type, company and record, and a common day. A date may still be missing. */
export function ratesClash(a: Timed, b: Timed): boolean {
  const same = (name: keyof Timed) => (a[name] || null) === (b[name] || null);
  if (!same('ratetypeId') || !same('companyId') || !same('assignedguestinstanceId')) return false;
  const [whole, part] = a.startdate && a.enddate ? [a, b] : [b, a];
  const [first, last, start, end] = [whole.startdate, whole.enddate, part.startdate, part.enddate].map((date) =>
    date?.slice(0, 10),
  );
  if (!first || !last) return false;
  if (start && end) return start <= last && first <= end;
  return start ? first < start && start <= last : Boolean(end && first <= end && end < last);
}
