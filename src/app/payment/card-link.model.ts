export interface CardLinkRecipient {
  recipientguestmasterId?: number | null;
  userName: string;
  emailrecipient: string;
}

/** The meaning of a short code from a payment link. If it has a `stripeKey`, the page shows the card form. */
export interface GuestActionResult {
  stripeKey?: string;
  typeId?: number | string;
  customerLogo?: string;
  paymentPageText?: string;
  recipientForCCLink?: CardLinkRecipient[];
}

/** The `typeId` for an authorisation on the page of the second gateway. */
export const hostedCardPage = 14;
