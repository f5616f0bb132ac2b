import type { SecurityOption } from '../../core/user-security.service';

/** A staff user as the server lists it for an administrator. */
export interface ListedEmployee {
  userId: number;
  userName: string;
  firstName: string | null;
  lastName: string | null;
  mobile: string | null;
  /** The contact record of the same person. */
  guestMasterId: number | null;
  activeFlag: number;
  notificationFlag: number | null;
  defaultNotificationTypeId: number | null;
  roleId: number;
  departmentIds: string | number[] | null;
  companyId: number | null;
  /** The id of one location. */
  locations: number | null;
  /** Ids, separated by commas. */
  availableFor: string | null;
  configOverride: number | boolean | null;
  /** The last valid day, "YYYY-MM-DD". "0000-00-00" means that the account doesn't expire. */
  expiration: string | null;
  /** Missing if the signed-in user may not see the rights of others. */
  security?: SecurityOption[];
  /** Ids, or text such as `["4,9"]`. "[null]" means none. */
  lnkcustomerrecordviewId: string | (number | string)[] | null;
  defaultcustomerrecordviewId: number | null;
  /** 0 for a contact who can't sign in to the console. */
  systemaccess: number | boolean | null;
  isinvoicepayee: number | null;
}

export interface UserRole {
  roleId: number;
  roleName: string;
}
