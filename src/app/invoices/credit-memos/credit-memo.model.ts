export const CreditMemoStatus = { open: 1, usedUp: 2, partlyUsed: 3 } as const;
export const CreditMemoUsageType = { applied: 1, returned: 2 } as const;

export interface CreditMemoStatusEntry {
  creditmemostatusId: number;
  statusname: string;
}

/** A credit of one payee, with which that payee's invoices can be paid. */
export interface CreditMemo extends CreditMemoStatusEntry {
  creditmemoId: number;
  cmdate: string | null;
  createdDate: string;
  fullycrediteddate: string | null;
  totalamount: number;
  usedamount: number;
  /** Its id in the accounting system. */
  cmqbId?: number | string | null;
  payeeId: number;
  payeename?: string;
  companyname?: string | null;
  description?: string;
  /** These two come with the details only. */
  lineitems?: CreditMemoLineItem[];
  cminvoiceInfo?: CreditMemoUsage[];
}

export interface CreditMemoLineItem {
  creditmemolinitemId: number | null;
  pandSId: number | null;
  description: string;
  quantity: number;
  classId: number | null;
  /** The rate. */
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

/** A memo that has paid a part of an invoice. */
export type UsedCreditMemo = Pick<
  CreditMemo,
  'creditmemoId' | 'totalamount' | 'cmdate' | 'creditmemostatusId' | 'usedamount'
> & { invoicepaymentId?: number };

export const dateConditions = ['before', 'on', 'after', 'between'] as const;
export type DateCondition = (typeof dateConditions)[number];

type FilterDays = `${'cmcreateddate' | 'cmfullycrediteddate'}${'' | 'full'}${1 | 2}`;

/** The empty text is "any". Each day stands twice: as "YYYY-MM-DD", and in its "full" member as a moment. */
export interface CreditMemoFilter extends Partial<Record<FilterDays, string>> {
  cmpayeeId?: number | '' | null;
  cmcompanyId?: number | '' | null;
  cmstatusId?: number | '';
  createdatetype?: DateCondition | '';
  fullycrediteddatetype?: DateCondition | '';
}
