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
  /** A name in the file store; empty for none. */
  bannerImage: string;
}
