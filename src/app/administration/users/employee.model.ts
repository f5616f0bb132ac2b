import type { SecurityOption } from '../../core/user-security.service';

/** A staff user as the server lists it for an administrator. */
export interface ListedEmployee {
  userId: number;
  userName: string;
  firstName: string | null;
  lastName: string | null;
  mobile: string | null;
  /** The contact who is this user. */
  guestMasterId: number | null;
  activeFlag: number;
  notificationFlag: number | null;
  defaultNotificationTypeId: number | null;
  roleId: number;
  departmentIds: string | number[] | null;
  companyId: number | null;
  /** The id of one location. */
  locations: number | null;
  /** Comma-separated ids. */
  availableFor: string | null;
  configOverride: number | boolean | null;
  /** The last day, "YYYY-MM-DD"; "0000-00-00" is none. */
  expiration: string | null;
  /** Left out for who may not know them. */
  security?: SecurityOption[];
  /** Ids, or text like `["4,9"]`; "[null]" is none. */
  lnkcustomerrecordviewId: string | (number | string)[] | null;
  defaultcustomerrecordviewId: number | null;
  /** 0: a contact without access to the console. */
  systemaccess: number | boolean | null;
  isinvoicepayee: number | null;
}

export interface UserRole {
  roleId: number;
  roleName: string;
}
