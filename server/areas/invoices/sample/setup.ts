/*
 * Creates what invoices are built from: financial lists, tax rates and item templates. The lists
 * come first, because the templates store ids that `booked` finds by name among the list items.
 * The label "Group Leader" must exist before, as the deposit template refers to it. The sample
 * billing and payments use `booked` too, so they can run only after this.
 */
import { FinancialListType, PayeeType, PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { Store } from '../../../platform/store.ts';
import { labels } from '../../labels/labels.service.ts';
import { addSystemList, syncList } from '../setup/system-lists.ts';
import {
  financialListItems,
  financialLists,
  itemTemplates,
  taxRates,
  type StoredTaxRate,
  type StoredTemplate,
} from '../setup/setup.service.ts';

const customerId = 1;

export function addSampleSetup(store: Store): void {
  for (const type of Object.values(FinancialListType)) syncList(store, addSystemList(store, customerId, type));
  // The list and its items share this customer and type number, which is what ties them together.
  const own = { customerId, financiallisttypeId: 4 };
  financialLists(store).insert({
    ...own,
    financiallisttypename: 'Cost Centres',
    financiallisttypedesc: 'Who carries the cost',
    readonly: 0,
    qbsync: 0,
  });
  for (const name of ['Front Office', 'Housekeeping', 'Sales'])
    financialListItems(store).insert({
      ...own,
      listitemname: name,
      listitemfullname: name,
      parentfinanciallistId: null,
      active: 1,
    });

  const newYork = [{ city: 'New York', state: 'NY', zip: null, countryId: 1 }];
  // Percentages are fractions, so 0.04 means 4 percent. Type 1 occurs three times: current,
  // expired and for another city.
  const rates: (Partial<StoredTaxRate> & { taxratetypeId: number })[] = [
    { taxratetypeId: 1, taxratepercentage: 0.04 },
    { taxratetypeId: 2, taxratenightly: 1.5 },
    { taxratetypeId: 3, taxratepercentage: 0.05875, taxableThreshold: 30 },
    { taxratetypeId: 4, taxratedaily: 0.75, taxableThreshold: 90 },
    { taxratetypeId: 1, taxratepercentage: 0.035, expired: true },
    {
      taxratetypeId: 1,
      taxratepercentage: 0.057,
      keptByOperators: true,
      locations: [{ city: 'Boston', state: 'MA', zip: null, countryId: 1 }],
    },
  ];
  // `rate` is spread last, so its own `locations` or `expired` replace the defaults.
  for (const rate of rates)
    taxRates(store).insert({ customerId, locations: newYork, roomTypes: [], expired: false, ...rate });

  // The name serves for both the template and its charges, unless `more` gives another
  // `invoiceitemname`, as the room and rent templates do.
  const add = (
    name: string,
    ratetypeId: number,
    price: number | null,
    pricetypeId: number,
    more: Partial<StoredTemplate>,
  ) =>
    itemTemplates(store).insert({
      customerId,
      ratetypeId,
      price,
      pricetypeId,
      invoiceitemtemplatename: name,
      invoiceitemname: name,
      priceFrom: 'fixed',
      payeetypeId: PayeeType.record,
      ...more,
    });
  const lodging = { taxable: true, taxratetypeIds: [1, 2, 3], financiallist: booked(store, 'Room Revenue', 'Lodging') };
  // The brackets are stored as plain text in the template, not filled in here.
  const period = '[invoiceitem.startdate] to [invoiceitem.enddate]';
  add('Nightly Room Charge', 1, 149, PriceType.nightly, { ...lodging, invoiceitemname: `Room ${period}` });
  add('Monthly Rent', 1, 2850, PriceType.monthly, {
    ...lodging,
    invoiceitemname: `Rent ${period}`,
    payeetypeId: PayeeType.financial,
  });
  add('Parking', 2, 18, PriceType.daily, {
    taxable: true,
    taxratetypeIds: [1],
    financiallist: booked(store, 'Parking Revenue', 'Parking'),
  });
  add('Final Cleaning', 5, 95, PriceType.full, { financiallist: booked(store, 'Service Fees', 'Cleaning') });
  add('Group Deposit', 4, 500, PriceType.full, {
    financiallist: booked(store, 'Deposits Held', 'Deposit'),
    payeetypeId: PayeeType.label,
    payeelabelId: labels(store).by('tagName', 'Group Leader')[0]!.id,
  });
}

/**
 * Returns the ids in the order of the names, which callers rely on when they take them apart. If
 * several items have the same name, the first one counts, whatever its list. An unknown name
 * throws, so a misspelt one stops the setup instead of leaving a gap.
 */
export const booked = (store: Store, ...names: string[]): number[] =>
  names.map((name) => financialListItems(store).by('listitemname', name)[0]!.id);
