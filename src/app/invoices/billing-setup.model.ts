/** What a rate pays for, e.g. the rent or a fee. */
export interface RateType {
  ratetypeId: number;
  ratetypename: string;
}

export const PriceType = { nightly: 1, daily: 2, monthly: 3, full: 4, per30Days: 5 } as const;
export const PayeeType = { record: 1, label: 2, fixed: 3, financial: 4 } as const;

export interface TaxRateType {
  reftaxratetypeId: number;
  taxrateTypeName: string;
}

/** An entry of a code table. The names of its fields begin with the name of the table: `pricetypeId`, `pricetypename`. */
type Code<Name extends string> = Record<`${Name}Id`, number> & Record<`${Name}name` | `${Name}description`, string>;

export const codeTable = <Name extends string>(name: Name, entries: [string, string][], firstId = 1): Code<Name>[] =>
  entries.map(
    ([text, description], index) =>
      ({ [`${name}Id`]: firstId + index, [`${name}name`]: text, [`${name}description`]: description }) as Code<Name>,
  );

/** The lists that invoice forms choose from. They are used until the server has sent the customer's lists. */
export const defaultMetadata = {
  priceTypes: codeTable('pricetype', [
    ['Nightly', 'Each night'],
    ['Daily', 'Each day'],
    ['Monthly', 'Each month'],
    ['Full', 'Not dependency on timeframe, fixed price'],
  ]),
  payeeTypes: codeTable('payeetype', [
    ['Guest/Contact', 'The related guest/contact is the payee'],
    ['Payee from Label', 'Select a label which will hold the payee contact'],
    ['Fixed Contact', 'A fixed selected contact'],
  ]),
  invoiceItemScheduleFrequencies: codeTable('invoiceitemschedulefrequency', [
    ['Daily', 'Daily creation of invoice items'],
    ['Weekly', 'Weekly creation of invoice items'],
    ['Bi-Weekly', 'Bi-Weekly creation of invoice item'],
    ['Monthly', 'Monthly creation of invoice item'],
    ['Once', 'Creation of invoice item once'],
  ]),
  invoiceItemScheduleConfig: codeTable('invoiceitemscheduleconfig', [
    ['Fixed date', 'A fixed date'],
    ['Guest arrival/departure', 'Usage of the arrival or the departure date of the guest record'],
    ['Additional field', 'Usage of an additional field for the date'],
  ]),
  taxRateTypes: ['State', 'City', 'Lodging/Hotel/Occupancy'].map((taxrateTypeName, index): TaxRateType => ({
    reftaxratetypeId: index + 1,
    taxrateTypeName,
  })),
  invoiceItemScheduleFrequencyTypes: [] as {
    refinvoiceitemschedulefrequencytypeId: number;
    refinvoiceitemschedulefrequencytypename: string;
  }[],
  rateTypes: [] as RateType[],
  /** The kinds of fees (rate type "Fee"). */
  subRateTypes: [] as { ratesubtypeId: number; ratesubtypename: string }[],
};

export type InvoiceMetadata = typeof defaultMetadata;

/**
 * How to create items of one kind. The name and the comment may contain "[invoiceitem.startdate]" and "[invoiceitem.enddate]".
 */
export interface InvoiceItemTemplate {
  invoiceitemtemplateId?: number;
  invoiceitemtemplatename: string;
  invoiceitemname: string;
  ratetypeId: number;
  financiallist?: number[];
  /**
   * The source of the price: the field `price`, the label `pricelabelId`, or the record's rate of the type `priceratetypeId`.
   */
  priceFrom?: 'label' | 'fixed' | 'rate' | null;
  price?: number | null;
  pricelabelId?: number | null;
  priceratetypeId?: number | null;
  pricetypeId?: number | null;
  pricetypelabelId?: number | null;
  payeetypeId: number;
  payeelabelId?: number | null;
  fixedpayeeId?: number | null;
  taxable?: boolean;
  /** The form asks for this label only while `taxable` is off. */
  taxablelabelId?: number | null;
  taxratetypeIds?: number[];
  comment?: string | null;
}

/** The types of the lists that belong to the accounting system. Lists of any other type are the customer's own. */
export const FinancialListType = { accounts: 1, productsAndServices: 2, classes: 3 } as const;

export const systemListNames: Record<number, string> = {
  [FinancialListType.accounts]: 'Chart of Accounts',
  [FinancialListType.productsAndServices]: 'Products and Services ',
  [FinancialListType.classes]: 'Classes',
};

export interface FinancialList {
  financiallisttypeId: number;
  financiallisttypename: string;
  financiallisttypedesc?: string | null;
  readonly?: number;
  qbsync?: number;
  data?: FinancialListItem[];
}

export interface FinancialListItem {
  financiallistId: number;
  parentfinanciallistId?: number | null;
  level?: number;
  listitemname: string;
  listitemfullname?: string;
  accounttypename?: string;
  accountsubtypename?: string;
  classificationname?: string;
  refAccounts?: (string | { name?: string; listitemname?: string })[];
  active: number;
}

export interface FinancialListFormData {
  listDetails?: FinancialList;
  listItems?: FinancialListItem[];
}

/** A financial list as a save request sends it. The id 0 stands for a new list or a new item. */
export interface SavedFinancialList {
  financiallisttypeId: number;
  listName: string;
  listItems: SavedListItem[];
}

export interface SavedListItem {
  financiallistId: number;
  name: string;
  fullName: string;
  /** "1" for an active item, "0" for an inactive one. */
  active: string;
  /** The parent's id when the list was loaded. It may be outdated: the nesting of `listItems` defines the tree. */
  parent: number;
  listItems: SavedListItem[];
}
