import type { Right } from './rights.model';
import { isOn, parsedJson } from './stored-values.model.ts';

export interface UserConfigEntry {
  userConfigKeyId: number;
  userConfigName: string;
  userConfigDesc: string;
  userConfigType: string;
  userConfigValue: unknown;
  userConfigOptions: unknown;
}

/** Users sign in under an e-mail address. What stands before its @ may be written in any letters. */
export const isUserName = (text: string): boolean => /^\s*[^\s@]+@[^\s@]+\.[^\s@]+\s*$/.test(text);

/** 1 allows; 0 or absent does not. */
export type UserSecurityFlags = Partial<Record<Right, number>>;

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
  /** Of a user who works for a client, not for the house. */
  companyId?: number | null;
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
  reportSecurity?: string;
  flexmonsterURL?: string;
  enableFlexmonsterReport?: unknown;
  tfaActive: number;
  tfaPhone: string | null;
  tfaEmail: string | null;
  defaultcustomerrecordviewId: number | null;
}

/** The members of the signed-in user that the server's record of the user has under another name. */
interface Renamed {
  channelPref: 'defaultNotificationTypeId';
  departmentDescriptions: 'Description';
  logoURL: 'logo';
  timeZone: 'customerTimeRegion';
  userName: 'username';
  userConfig: 'config';
}

type EmployeeDetails = Omit<SessionUser, keyof Renamed | 'authToken' | 'useraccesslogId' | 'appServer'> & {
  [Name in keyof Renamed as Renamed[Name]]: SessionUser[Name];
};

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
  employeeDetails?: EmployeeDetails[];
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

/** Ids may come as text. */
const asId = <T>(id: T): T => id && (Number(id) as T);

export function sessionUser(reply: LoginReply, appServer: string): SessionUser {
  const entry = reply.employeeDetails?.[0] ?? ({} as EmployeeDetails);
  return {
    authToken: reply.userAuthenticationToken,
    useraccesslogId: reply.useraccesslogId,
    appServer,
    userId: asId(entry.userId),
    notificationFlag: entry.notificationFlag,
    channelPref: asId(entry.defaultNotificationTypeId),
    departmentIds: entry.departmentIds,
    departmentDescriptions: entry.Description,
    customerId: asId(entry.customerId),
    masterCustomerId: asId(entry.masterCustomerId),
    roleId: asId(entry.roleId),
    companyId: asId(entry.companyId),
    configOverride: entry.configOverride,
    refCustomerSubscriptionType: entry.refCustomerSubscriptionType,
    logoURL: entry.logo,
    customerName: entry.customerName,
    timeZone: entry.customerTimeRegion,
    userName: entry.username,
    userConfig: (entry.config ?? []).map(withParsedOptions),
    security: entry.security,
    superAdmin: isOn(entry.superAdmin),
    languageCode: entry.languageCode,
    availableUntil: entry.availableUntil,
    availableFor: entry.availableFor,
    reportSecurity: entry.reportSecurity,
    flexmonsterURL: entry.flexmonsterURL,
    enableFlexmonsterReport: entry.enableFlexmonsterReport,
    tfaActive: entry.tfaActive,
    tfaPhone: entry.tfaPhone,
    tfaEmail: entry.tfaEmail,
    defaultcustomerrecordviewId: asId(entry.defaultcustomerrecordviewId),
  };
}

/** A setting whose options can't be read must not keep anybody from signing in. */
function withParsedOptions(entry: UserConfigEntry): UserConfigEntry {
  if (entry.userConfigType !== 'json' || typeof entry.userConfigOptions !== 'string') return entry;
  return { ...entry, userConfigOptions: parsedJson(entry.userConfigOptions) ?? null };
}
