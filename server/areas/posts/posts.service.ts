import type { AudienceMember, PostItem, PostMedia } from '../../../src/app/posts/post.model.ts';
import type { SurveyResponse } from '../../../src/app/posts/surveys/survey.model.ts';
import { foreignKey } from '../../platform/dependents.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsLabelFilter } from '../labels/value-holders.service.ts';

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
  media?: PostMedia[];
  surveys?: { questionsurveyId: number; description: string | null; restrictSubmission: 0 | 1 }[];
  services?: PostItem['services'];
  labels?: PostItem['labels'];
  questions?: PostItem['questions'];
  customerIds?: number[];
  userIds?: AudienceMember[];
}

/** A user who can read a post. Also exists for its author. */
export interface PostReader extends Stored {
  postId: number;
  userId: number;
  clearnotification: 0 | 1;
  /** The id of the newest comment that this user has read. */
  readUpTo: number;
  /** The position that this user has given the post. */
  position?: number;
  /** Set if the author isn't in the post's own audience. */
  onlyAsAuthor?: boolean;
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
holdsLabelFilter(posts, 'labels');
foreignKey(
  'service',
  posts,
  {
    holders: (all, id) => all.filter(({ services = [] }) => services.some(({ serviceItemId }) => serviceItemId === id)),
    repoint: ({ services }, id) => ({ services: services?.filter(({ serviceItemId }) => serviceItemId !== id) }),
  },
  'set null',
);
export const postReaders = (store: Store) => store.collection<PostReader>('postReaders');
export const postComments = (store: Store) => store.collection<StoredComment>('postComments');

/** A user's answers to the survey of a post. */
export interface Submission extends Stored {
  surveyId: number;
  postId?: number | null;
  userId: number;
  submittedAt: string;
  answers: Omit<SurveyResponse, 'userId' | 'slider'>[];
}

export const postSubmissions = (store: Store) => store.collection<Submission>('postSubmissions');
