import type { Store, Stored } from '../../platform/store.ts';

export interface StoredPost extends Stored {
  customerId: number;
  postTypeId: number;
  title: string;
  body: string;
  languageCode: string;
  startShowing: string | null;
  stopShowing: string | null;
  active: 0 | 1;
  sticky: 0 | 1;
  systemOrder: number;
  allowComments: 0 | 1;
  createdBy: number;
  reportId: number | null;
}

/** One user whom a post is for. */
export interface PostReader extends Stored {
  postId: number;
  userId: number;
  clearnotification: 0 | 1;
  /** The newest comment that this user has read. */
  readUpTo: number;
}

export interface StoredComment extends Stored {
  postId: number;
  parentId: number | null;
  userId: number;
  message: string;
  attachment: string | null;
  attachmentType: string | null;
  languageCode: string;
  createdAt: string;
}

export const posts = (store: Store) => store.collection<StoredPost>('posts');
export const postReaders = (store: Store) => store.collection<PostReader>('postReaders');
export const postComments = (store: Store) => store.collection<StoredComment>('postComments');
