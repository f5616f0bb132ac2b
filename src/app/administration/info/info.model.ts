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
  /** Requests carry it as `titleImage`. */
  titleimage: string | null;
  customerId: number;
}

export interface GuestInfoItem extends Omit<GuestInfoSubCategory, 'titleimage'> {
  customerinformationid: number;
  /** Empty for the item that comes with every new sub-category. */
  itemName: string;
  /** Markup, or plain text. */
  description: string | null;
  url: string | null;
  address: string | null;
  bookingAvailable: number;
  itemimage: string | null;
  /** An embed code. */
  itemVideoLink: string | null;
}

/** An item as it is sent. */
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

/** Stands in a list for what has no name yet. */
export const unnamed = 'Dummy Item - EDIT ME';
