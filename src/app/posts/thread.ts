import { isPictureName } from '../core/requests/upload.service';
import type { PostComment, PostItem } from './post.model';

/** Adds a new comment to a post, below the comment that it answers. Comments have at most three levels. */
export function withComment(post: PostItem, comment: PostComment): PostItem {
  const parentId = comment.parentCommunicationId;
  // The comment may already be there, if the post was reloaded in the meantime.
  const isIt = ({ communicationId, message }: PostComment) =>
    communicationId === comment.communicationId && message === comment.message;
  const appended = (list: PostComment[] = []) => (list.some(isIt) ? list : [...list, comment]);
  const placed = (list: PostComment[] = [], levelsLeft = 2): PostComment[] =>
    list.map((current) => {
      if (current.communicationId === parentId) return { ...current, replies: appended(current.replies) };
      return levelsLeft > 1 ? { ...current, replies: placed(current.replies, levelsLeft - 1) } : current;
    });
  return { ...post, comments: parentId ? placed(post.comments) : appended(post.comments) };
}

export function hasPicture({ attachment, attachmentType }: PostComment): boolean {
  if (!attachment) return false;
  return attachmentType ? attachmentType === 'image' : isPictureName(attachment);
}

export const countComments = (comments: PostComment[] = []): number =>
  comments.reduce((count, { replies }) => count + 1 + countComments(replies), 0);
