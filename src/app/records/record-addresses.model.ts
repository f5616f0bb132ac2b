/** Addresses of requests that both the console and the server use. All are POST requests. */
export const recordAddresses = {
  contactTypes: '/contacts/getContactTypes',
  instanceTypes: '/guest/getInstanceTypes',
  relatedStays: '/guest/getRelatedGuests',
  staysOfRoom: '/guest/getGuestsByRoom',
  staysOfContact: '/guest/getGuestsByContact',
  checkAvailability: '/guest/checkAvailability',
  optionStatuses: '/deals/getDealStatuses/',
  deleteOptions: '/deals/deleteDeals/',
  savedFilters: '/guestFilter/getGuestFilter',
  importEmail: '/guestLog/importEmail',
  staySetting: '/guest/updateGuestSetting',
  transferCard: '/guest/transferCard',
  recordType: '/guest/saveGuestInstanceType',
  mergedInto: '/guest/getMergedInto',
  backgroundChecks: '/backgroundCheck/getBackgroundChecks',
  backgroundGroup: '/backgroundCheck/getGroupStatus',
  newBackgroundCheck: '/backgroundCheck/addBackgroundCheck',
  cancelBackgroundCheck: '/backgroundCheck/updateBackgroundCheckStatus',
  backgroundResult: '/backgroundCheck/getBackgroundCheckResult',
} as const;

/** How the field `modifiedField` names each invoice setting of a record. */
export const staySettingNames = {
  invoiceMessageId: 'invoiceMessage',
  manualSendOnly: 'manualSend',
  autochargeCC: 'autoCharge',
} as const;

export type StaySetting = keyof typeof staySettingNames;
