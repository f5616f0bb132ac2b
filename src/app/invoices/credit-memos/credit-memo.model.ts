export const CreditMemoStatus = { open: 1, usedUp: 2, partlyUsed: 3 } as const;
export const CreditMemoUsageType = { applied: 1, returned: 2 } as const;

export interface CreditMemoStatusEntry {
  creditmemostatusId: number;
  statusname: string;
}

/** A credit memo: an amount that a payee can use to pay invoices. */
export interface CreditMemo extends CreditMemoStatusEntry {
  creditmemoId: number;
  cmdate: string | null;
  createdDate: string;
  fullycrediteddate: string | null;
  totalamount: number;
  usedamount: number;
  /** The credit memo's id in the accounting system. */
  cmqbId?: number | string | null;
  payeeId: number;
  payeename?: string;
  companyname?: string | null;
  description?: string;
  /** These two fields are set only if the details were requested. */
  lineitems?: CreditMemoLineItem[];
  cminvoiceInfo?: CreditMemoUsage[];
}

/** A credit memo as a save request sends it. */
export interface SavedCreditMemo {
  creditmemoId: number | null;
  creditmemostatusId: number | null;
  payeeId: number | null;
  cmdate: string;
  fullycrediteddate: string | null;
  totalamount: number | null;
  cmqbId: number | string | null;
  lineitems: { [Name in keyof CreditMemoLineItem]: CreditMemoLineItem[Name] | null }[];
}

export interface CreditMemoLineItem {
  creditmemolinitemId: number | null;
  pandSId: number | null;
  description: string;
  quantity: number;
  classId: number | null;
  /** The price of one unit. */
  baseamount: number | string;
  amount: number;
}

export interface CreditMemoUsage {
  cmlnkusagetypeId: number;
  cmlnkusegetypename: string;
  invoiceId: number;
  creditddate: string;
  totalamount: number;
}

/** A credit memo that was used to pay a part of an invoice. */
export type UsedCreditMemo = Pick<
  CreditMemo,
  'creditmemoId' | 'totalamount' | 'cmdate' | 'creditmemostatusId' | 'usedamount'
> & { invoicepaymentId?: number };

export const dateConditions = ['before', 'on', 'after', 'between'] as const;
export type DateCondition = (typeof dateConditions)[number];

type FilterDays = `${'cmcreateddate' | 'cmfullycrediteddate'}${'' | 'full'}${1 | 2}`;

/** An empty text means "any". Each day is sent twice: as "YYYY-MM-DD", and as a date with time in the "full" field. */
export interface CreditMemoFilter extends Partial<Record<FilterDays, string>> {
  cmpayeeId?: number | '' | null;
  cmcompanyId?: number | '' | null;
  cmstatusId?: number | '';
  createdatetype?: DateCondition | '';
  fullycrediteddatetype?: DateCondition | '';
}
