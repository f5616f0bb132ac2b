import type { Flag } from '../labels/label.model';
import type { CustomerQuestion, ScaleLevel } from './surveys/survey.model';

export const postTypes = [
  { refPostTypeId: 1, postTypeDescription: 'Info' },
  { refPostTypeId: 2, postTypeDescription: 'Survey' },
  { refPostTypeId: 3, postTypeDescription: 'Training' },
  { refPostTypeId: 4, postTypeDescription: 'Order' },
];

export const MediaType = { image: 1, video: 3 } as const;

/** The `systemOrder` of ordinary posts. Readers can reorder only these. */
export const ordinaryPost = 999;

/** The video's id from the address of its page. Only this id is used in the address of the player. */
export const videoId = (mediaURL: string | null): string | undefined =>
  /v=([\w-]*)/.exec(mediaURL ?? '')?.[1] || undefined;

/** A post in the staff's news feed, with the state for one reader. */
export interface PostItem {
  postItemId: number;
  postTypeId: number;
  title: string;
  /** The text as HTML. */
  body: string;
  languageCode: string;
  translatedTitle?: string;
  translatedBody?: string;
  startShowing: string | null;
  stopShowing: string | null;
  active: Flag;
  sticky: Flag;
  systemOrder: number;
  allowComments: Flag;
  createdBy: number;
  /** The user who reads the post. */
  userId: number;
  customerId: number;
  /** 1 once the reader has dismissed or opened the notification. */
  clearnotification: number | string;
  /** The id of the record that links the post to its reader. */
  lnkpostitemcustomeruserId: number;
  reportId: number | null;
  /** Whether the post has unread comments. */
  commentAlert?: boolean;
  comments: PostComment[];
  media?: PostMedia[];
  surveys?: PostSurvey[];
  services?: { serviceItemId: number }[];
  labels?: { tagId: number; tagValue?: number | null }[];
  questions?: { customerQuestionId: number; responseId?: number | null }[];
  /** The customers and users that the author has chosen. The resulting audience is `customerwithuser`. */
  customerIds?: number[];
  userIds?: AudienceMember[];
  customerwithuser?: AudienceMember[];
  forceNotification?: boolean;
}

export interface AudienceMember {
  userId: number;
  customerId: number;
}

/** A user who can be in the audience of a post. */
export interface AudienceUser extends AudienceMember {
  customerName: string;
  firstName?: string | null;
  lastName?: string | null;
  userName?: string;
  departmentId?: number | null;
  /** The ids of all departments, comma-separated, if the user has several. */
  departmentIds?: string;
}

export interface PostMedia {
  mediaTypeId: number;
  /** The address of the picture, or of the page that shows the video. */
  mediaURL: string;
}

export interface PostSurvey {
  questionsurveyId: number;
  surveyName: string;
  translatedSurveyName?: string;
  description?: string | null;
  translatedDescription?: string;
  languageCode: string;
  /** 1: each user can answer only once. */
  restrictSubmission?: Flag;
  submitted?: Flag;
  questions: PostQuestion[];
}

export interface PostQuestion extends CustomerQuestion {
  translated?: string;
  responses?: (ScaleLevel & { translated?: string })[];
}

export interface PostComment {
  communicationId: number;
  postItemId: number;
  message: string;
  attachment?: string | null;
  attachmentType?: string | null;
  /** The id of the comment to which this one replies. */
  parentCommunicationId?: number | null;
  customerId: number;
  userId: number;
  /** Only set if a guest has written the comment. */
  guestMasterId?: number | null;
  userName: string;
  languageCode: string;
  replies: PostComment[];
  /** Set by the console: this user hasn't read the comment yet. */
  unread?: boolean;
}
