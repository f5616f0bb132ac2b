/*
 * Defines the stored shapes of rates, rate templates and discount templates, and the collections
 * that hold them. The foreign keys settle what happens to a rate when something it points to is
 * deleted: it goes too, loses the reference, or blocks the deletion. They are registered when the
 * module loads.
 */
import type { DiscountRange } from '../../../src/app/rates/discount.model.ts';
import type { RateLimit } from '../../../src/app/rates/rate.model.ts';
import { foreignKey, inField, onceInField } from '../../platform/dependents.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { listValues } from '../labels/labels.service.ts';

/** A rate of a room or a stay. A stay's rate may also belong to a financial label. */
export interface StoredRate extends OwnedRecord, Partial<Record<RateLimit['name'], number | null>> {
  roomId: number | null;
  stayId: number | null;
  tagId?: number | null;
  ratetypeId: number;
  ratesubtypeId?: number | null;
  pricetypeId: number;
  price: number;
  /** "YYYY-MM-DD". The first and the last day are both included. */
  startdate: string;
  /**
   * Days are compared as text, which gives calendar order because the year comes first and each
   * part has a fixed width.
   */
  enddate: string;
  /**
   * On a room's rate, this limits it to guests of that company and rules out the company discount.
   * On a stay's rate, another company only moves it to the end of the list in `ratesForStay`.
   */
  companyId: number | null;
  payorId?: number | null;
  assignedguestinstanceId?: number | null;
  /**
   * A missing value counts as income: `ratesForStay` skips a rate only if this is 1.
   */
  isExpense?: 0 | 1;
  optional?: 0 | 1;
  description?: string | null;
  invoiceItemTemplateId?: number | null;
  invoiceItemScheduleId?: number | null;
  ratetemplateId?: number | null;
  discounttemplateId?: number | null;
}

export const rates = (store: Store) => store.collection<StoredRate>('rates');
/** The rates of rooms. Rates of stays can only be accessed through their stay. */
export const ownUnitRates = new Owned('rate', rates, {
  reach:
    () =>
    ({ roomId }) =>
      roomId !== null,
});
foreignKey('room', rates, inField('roomId'), 'remove');
foreignKey('stay', rates, inField('stayId'), 'remove');
// The rate itself survives, and without an assigned guest `ratesForStay` no longer limits it to
// one person.
foreignKey('stay', rates, inField('assignedguestinstanceId'), 'set null');
foreignKey('contact', rates, inField('payorId'), 'set null');
foreignKey('label', rates, inField('tagId'), 'set null');

export interface StoredRateTemplate
  extends
    OwnedRecord,
    Pick<StoredRate, 'ratetypeId' | 'ratesubtypeId' | 'pricetypeId' | 'description' | 'optional' | 'isExpense'>,
    Pick<StoredRate, 'invoiceItemTemplateId' | 'invoiceItemScheduleId'> {
  ratetemplatename: string;
}

export const rateTemplates = (store: Store) => store.collection<StoredRateTemplate>('rateTemplates');
export const ownRateTemplates = new Owned('rate template', rateTemplates);

export interface StoredDiscountTemplate extends OwnedRecord {
  name: string;
  /**
   * `lengthDiscount` falls back to this template if neither the rate, the unit nor the building
   * names one that the customer has.
   */
  default: 0 | 1;
  /**
   * The first range that contains the number of nights counts, with both ends included. With
   * ranges 1 to 6 and 7 to 27, a stay of 7 nights gets the second. A flat fee other than 0 wins
   * over the percentage.
   */
  range: DiscountRange[];
}

export const discountTemplates = (store: Store) => store.collection<StoredDiscountTemplate>('discountTemplates');
export const ownDiscountTemplates = new Owned('discount template', discountTemplates, { name: ({ name }) => name });

/** The discount template of a unit. A building stores its own in `discounttemplateId`. */
export const unitDiscounts = (store: Store) =>
  store.collection<OwnedRecord & { roomId: number; discounttemplateId: number }>('unitDiscounts');
foreignKey('room', unitDiscounts, onceInField('roomId', { fill: [] }), 'remove');

// Without this refusal, `lengthDiscount` would no longer find the template and would quietly use
// the default one, which changes prices.
foreignKey('discount template', rates, inField('discounttemplateId'), {
  refuse: 'Rates use this discount template. Choose another template for them in the rate grid first.',
});
foreignKey('discount template', unitDiscounts, inField('discounttemplateId'), {
  refuse: 'Units use this discount template',
});
foreignKey('discount template', listValues, inField('discounttemplateId'), {
  refuse: 'Buildings use this discount template',
});
