import type { Flag } from '../labels/label.model';

/** A post of the staff news feed, as one reader has it. */
export interface PostItem {
  postItemId: number;
  postTypeId: number;
  title: string;
  /** Rich text. */
  body: string;
  languageCode: string;
  translatedTitle?: string;
  startShowing: string | null;
  stopShowing: string | null;
  active: Flag;
  sticky: Flag;
  /** 999 for the posts that readers may put in order. */
  systemOrder: number;
  allowComments: Flag;
  createdBy: number;
  /** The reader. */
  userId: number;
  customerId: number;
  /** 1 once the reader has dismissed or opened the notification. */
  clearnotification: number | string;
  /** The post's link to its reader. */
  lnkpostitemcustomeruserId: number;
  reportId: number | null;
  /** Some comments are unread. */
  commentAlert?: boolean;
  comments: PostComment[];
}

export interface PostComment {
  communicationId: number;
  postItemId: number;
  message: string;
  attachment?: string | null;
  attachmentType?: string | null;
  /** The comment that this one answers. */
  parentCommunicationId?: number | null;
  customerId: number;
  userId: number;
  /** Set when a guest wrote it. */
  guestMasterId?: number | null;
  userName: string;
  languageCode: string;
  replies: PostComment[];
  /** Kept by the console: not yet read by this user. */
  unread?: boolean;
}
