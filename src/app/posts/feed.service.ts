/*
 * Turns the actions of the feed into server requests and adds the user's id, customer or language
 * where a request carries them. Posts and surveys use ordinary requests, whereas a comment is sent
 * with ask and its answer is picked out of the stream of incoming comments in PostsService. The
 * same stream updates the shared list of posts, so callers need not insert a sent comment
 * themselves. The choice to see only active posts is kept on the device.
 */
import { inject, Injectable } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import { filter, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { injectAsk } from '../core/requests/ask';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { isSameText } from '../shared/html/same-text';
import type { PostComment, PostItem, PostSurvey } from './post.model';
import { PostsService } from './posts.service';
import type { SurveyResponse } from './surveys/survey.model';
import { withComment } from './thread';

type CommentDraft = Pick<PostComment, 'communicationId' | 'postItemId' | 'message'> & Partial<PostComment>;

/**
 * Requests to read, write and comment on posts. This service is loaded only with the feed. `PostsService`, which the bell needs
 * too, holds the list.
 */
@Injectable({ providedIn: 'root' })
export class FeedService {
  readonly #appServer = inject(AppServerService);
  readonly #ask = injectAsk();
  readonly #login = inject(LoginService);
  readonly #posts = inject(PostsService);

  readonly list = this.#posts.list;

  /**
   * The service is provided in root and lives as long as the app, so this subscription is never
   * ended.
   */
  constructor() {
    // New comments are added to the list of posts, because most cards are not rendered.
    this.#posts.comments.subscribe((comment) =>
      this.#posts.change(comment.postItemId, (post) => withComment(post, comment)),
    );
  }

  /**
   * The id may be a string because the post page passes it straight from its route. A reply
   * without a post id is dropped, so subscribers get no value for it.
   */
  getPostDetails(postItemId: number | string): Observable<PostItem> {
    return this.#appServer
      .getURL<PostItem>(`/posts/getPost/?postItemId=${encodeURIComponent(postItemId)}`)
      .pipe(filter((post) => Boolean(post.postItemId)));
  }

  /**
   * The customer is written after the spread and so replaces one that the post already carries.
   * For post 42 the third argument of save is 42, but with forceNotification it is false. A reply
   * that is an array is not passed on as a post.
   */
  savePost(post: Partial<Pick<PostItem, 'postItemId' | 'forceNotification'>>): Observable<PostItem> {
    const sent = { ...post, customerId: this.#login.user.customerId };
    return this.#appServer
      .save<PostItem>('/posts/savePostItem', sent, !post.forceNotification && post.postItemId, versionOf(post))
      .pipe(filter((reply) => !Array.isArray(reply)));
  }

  saveOrder(orderedPosts: { postItemId: number; index: number }[]): Observable<unknown> {
    return this.#appServer.update('/posts/sortPosts/', { orderedPosts }, undefined);
  }

  translatePost(postItemId: number, languageCode: string): Observable<Pick<PostItem, 'title' | 'body'>> {
    return this.#appServer.query('/posts/translatePost', { postItemId, languageCode });
  }

  translateSurvey(survey: PostSurvey): Observable<Pick<PostSurvey, 'questions'>> {
    const { languageCode } = this.#login.user;
    return this.#appServer.query('/postsOpen/translatePostSurvey/', { survey, languageCode, fullTranslate: true });
  }

  submitSurvey(postItemId: number, surveyId: number, guestresponse: SurveyResponse[]): Observable<unknown> {
    const { userId, customerId, languageCode } = this.#login.user;
    const request = { postItemId, surveyId, guestresponse, guestMasuserIdterId: userId, customerId, languageCode };
    return this.#appServer.post('/posts/submitPostSurvey/', request);
  }

  /** Sends a comment, and emits it when the server has sent it back. */
  sendComment(comment: CommentDraft): Observable<PostComment> {
    const { userId, customerId } = this.#login.user;
    // The stream carries comments from everyone, so the sent one is recognized by its user, post,
    // parent and text. Ids are converted with Number because the comparison is strict and would
    // fail for "7" and 7. A parent of null or 0 counts as none, to match a draft whose parent is
    // undefined.
    const answer = this.#posts.comments.pipe(
      filter(
        (said) =>
          Number(said.userId) === userId &&
          !said.guestMasterId &&
          Number(said.postItemId) === comment.postItemId &&
          (said.parentCommunicationId || undefined) === comment.parentCommunicationId &&
          isSameText(said.message, comment.message),
      ),
    );
    return this.#ask('postItemComment', { ...comment, customerId }, { answer });
  }

  /**
   * Preferences stores only strings and gives null for a key that was never set, so the result is
   * false until the user has made a choice.
   */
  async showsActiveOnly(): Promise<boolean> {
    return (await Preferences.get({ key: 'showActivePosts' })).value === 'true';
  }

  /**
   * The posts are requested only after the value is stored, so a reader of the preference already
   * finds the new choice.
   */
  async saveShowActive(value: boolean): Promise<void> {
    await Preferences.set({ key: 'showActivePosts', value: String(value) });
    this.#posts.getPosts();
  }
}
