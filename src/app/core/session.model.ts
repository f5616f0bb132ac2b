export interface UserConfigEntry {
  userConfigKeyId: number;
  userConfigName: string;
  userConfigDesc: string;
  userConfigType: string;
  userConfigValue: unknown;
  userConfigOptions: unknown;
}

export type UserSecurityFlag =
  | 'recordManager'
  | 'contactManager'
  | 'taskManager'
  | 'dashboard'
  | 'chat'
  | 'manage'
  | 'admin'
  | 'alexa'
  | 'reports'
  | 'invoices'
  | 'posts'
  | 'updateRecord'
  | 'recordJourney'
  | 'recordLabels'
  | 'recordTasks'
  | 'recordDeals'
  | 'recordChat'
  | 'counterSignDocuments'
  | 'encryptedDocuments'
  | 'expenseReview';

/** 1 allows; 0 or absent does not. */
export type UserSecurityFlags = Partial<Record<UserSecurityFlag, number>>;

export interface SessionUser {
  authToken: string;
  useraccesslogId: number;
  appServer: string;
  userId: number;
  notificationFlag: number | boolean;
  channelPref: number;
  departmentIds: string;
  departmentDescriptions: string;
  customerId: number;
  masterCustomerId: number | null;
  roleId: number;
  configOverride: unknown;
  refCustomerSubscriptionType: number;
  logoURL: string;
  customerName: string;
  timeZone: string;
  userName: string;
  userConfig: UserConfigEntry[];
  security: UserSecurityFlags;
  superAdmin: boolean;
  languageCode: string;
  availableUntil: string | null;
  availableFor: string | number[];
  reportSecurity: string;
  flexmonsterURL: string;
  enableFlexmonsterReport: unknown;
  tfaActive: number;
  tfaPhone: string | null;
  tfaEmail: string | null;
  defaultcustomerrecordviewId: number | null;
}

/** The answer to a password, and to a code; only the second one brings `employeeDetails`. */
export interface LoginReply {
  userAuthenticationToken: string;
  useraccesslogId: number;
  userId: number;
  customerId: number;
  tfaActive?: number;
  tfaPreference?: number;
  tfaPhone?: string | null;
  tfaEmail?: string | null;
  employeeDetails?: Record<string, unknown>[];
}

export interface TwoFactorOptions {
  tfaPreference: number;
  tfaPhone?: string | null;
  tfaEmail?: string | null;
}

/** Where a one-time code went; `status` is "pending" when one was sent. */
export interface CodeTest {
  status: string;
  to: string;
}
