export const infoCategories = [
  { value: 'ATTRACTION', text: 'Attraction' },
  { value: 'AMENITIES', text: 'Amenities' },
  { value: 'FOOD', text: 'Food' },
] as const;

/** A section of the guest app's information pages. */
export interface GuestInfoSubCategory {
  customerInfoCategoryId: number;
  title: string;
  category: string;
  /** The field is called `titleImage` in requests. */
  titleimage: string | null;
  customerId: number;
}

export interface GuestInfoItem extends Omit<GuestInfoSubCategory, 'titleimage'> {
  customerinformationid: number;
  /** Empty for the first item, which the server creates together with a sub-category. */
  itemName: string;
  /** HTML or plain text. */
  description: string | null;
  url: string | null;
  address: string | null;
  bookingAvailable: number;
  itemimage: string | null;
  /** HTML code that embeds a video. */
  itemVideoLink: string | null;
}

/** An item as a save request sends it. */
export interface InfoItemRequest {
  itemName?: string | null;
  description?: string | null;
  url?: string | null;
  address?: string | null;
  customerInfoCategoryId?: number | null;
  bookingAvailable?: number | string | null;
  image: string | null;
  video: null;
  videoLink?: string | null;
}

/** The text that lists show for an item without a name. */
export const unnamed = 'Dummy Item - EDIT ME';
