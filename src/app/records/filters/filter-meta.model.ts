/** A building, or a part of one. */
export interface BuildingTreeNode {
  label: string;
  /** The id of the building, which is a value of the building label. */
  data: number;
  children?: BuildingTreeNode[] | null;
}

export interface LoyaltyStatus {
  loyaltyStatusId: number;
  loyaltyStatusDescription: string;
}

/** The choices that the filters of stays and rooms offer. */
export interface GuestFilterMeta {
  buildingTags?: BuildingTreeNode[];
  loyalty?: LoyaltyStatus[];
  instanceTypes?: unknown[];
  customers?: unknown[];
}
