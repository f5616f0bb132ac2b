export interface ReviewSiteRecord {
  externalReviewSiteId: number;
  externalReviewSiteName: string;
  externalReviewSiteURL: string;
  externalReviewSiteOrder: number;
}

export interface DiningRoomRecord {
  diningRoomId: number;
  diningRoomName: string;
  diningRoomDescription: string;
  /** The name of an uploaded image, or an empty text. */
  bannerImage: string;
}
