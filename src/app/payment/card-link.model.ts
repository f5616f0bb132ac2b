export interface CardLinkRecipient {
  recipientguestmasterId?: number | null;
  userName: string;
  emailrecipient: string;
}

/** What a short code stands for. With a `stripeKey` it is the card form, whatever else it holds. */
export interface GuestActionResult {
  stripeKey?: string;
  typeId?: number | string;
  customerLogo?: string;
  paymentPageText?: string;
  recipientForCCLink?: CardLinkRecipient[];
}

/** The `typeId` of an authorisation on the second gateway's own page. */
export const hostedCardPage = 14;
