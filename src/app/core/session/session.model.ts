import { isOn, parsedJson } from '../stored-values.model.ts';
import type { Right } from './rights.model';

export interface UserConfigEntry {
  userConfigKeyId: number;
  userConfigName: string;
  userConfigDesc: string;
  userConfigType: string;
  userConfigValue: unknown;
  userConfigOptions: unknown;
}

/** User names are e-mail addresses. The part before the @ may contain any letters. */
export const isUserName = (text: string): boolean => /^\s*[^\s@]+@[^\s@]+\.[^\s@]+\s*$/.test(text);

/** The user's rights. 1 means yes; 0 or a missing one means no. */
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
  /** Set for a user who works for a client company and not for the property. */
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

/** Members of `SessionUser` that have another name in the server's reply. */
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

/** The reply to a password or to a two-factor code. Only the last step of the sign-in returns `employeeDetails`. */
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

/** Where a two-factor code was sent. `status` is "pending" if one was sent. */
export interface CodeTest {
  status: string;
  to: string;
}

/** Some servers send ids as text. */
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

/** Parses the options of a setting. Invalid JSON gives null, so that it can't prevent a sign-in. */
function withParsedOptions(entry: UserConfigEntry): UserConfigEntry {
  if (entry.userConfigType !== 'json' || typeof entry.userConfigOptions !== 'string') return entry;
  return { ...entry, userConfigOptions: parsedJson(entry.userConfigOptions) ?? null };
}
