import { computed, inject, Injectable } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { Preferences } from '@capacitor/preferences';
import { filter, from, fromEvent, map, type Observable, Subject, switchMap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { EventSocket } from '../core/requests/event-socket';
import { injectListening } from '../core/requests/keep-current';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import type { PostComment, PostItem } from './post.model';

const sevenDays = 7 * 24 * 3_600_000;

/**
 * Loads the posts for the user, and knows which of them are new. The bell loads this service on every page, so code that only
 * the feed needs belongs in `FeedService`.
 */
@Injectable({ providedIn: 'root' })
export class PostsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly list = new LoadedList(() =>
    from(Preferences.get({ key: 'showActivePosts' })).pipe(
      switchMap(({ value }) => {
        const { customerId, languageCode } = this.#login.user;
        return this.#appServer
          .query<PostItem[]>('/posts/getPosts/', { customerId, languageCode })
          .pipe(map((posts) => (value === 'true' ? posts.filter(({ active }) => active) : posts)));
      }),
    ),
  );
  readonly posts = this.list.stream;
  readonly #latest = computed(() => this.list.rows().filter((post) => isNotification(post, this.#login.user.userId)));
  readonly comments = new Subject<PostComment>();
  /** Emits the id of a post when its comments were marked as read. */
  readonly commentRead = new Subject<number>();

  constructor() {
    fromEvent(inject(EventSocket), 'postItemComment').subscribe((received) => {
      const comment = received as PostComment;
      const unread = Boolean(comment.guestMasterId) || Number(comment.userId) !== this.#login.user.userId;
      this.comments.next({ ...comment, unread });
    });
    const listening = injectListening();
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd),
        switchMap(() => listening),
        filter(() => Boolean(this.#login.user.userId)),
      )
      .subscribe(() => {
        this.list.renew();
        this.list.loadOnce();
      });
  }

  get postsArray(): PostItem[] {
    return this.posts.value;
  }

  /** The posts that are shown as notifications under the bell. This is a signal, so templates follow its changes. */
  get latestPosts(): PostItem[] {
    return this.#latest();
  }

  getPosts(): void {
    this.list.load();
  }

  getUnreadComments(): Observable<{ newcomments?: number }> {
    return this.#appServer.query('/posts/getPosts/', { customerId: this.#login.user.customerId, getcounts: true });
  }

  markPostCommentsAsRead(postItemId: number): void {
    this.#appServer.updateBeside('/posts/markPostCommentsAsRead/', { postItemId }, undefined).subscribe({
      next: () => {
        if (!this.#post(postItemId)?.commentAlert) return;
        this.change(postItemId, withCommentsRead);
        this.commentRead.next(postItemId);
      },
      error: (failure: unknown) => console.error(failure),
    });
  }

  /** Marks a post as having unread comments. Returns false if it was already marked, or isn't in the list. */
  markCommented(postItemId: number): boolean {
    const post = this.#post(postItemId);
    if (!post || post.commentAlert) return false;
    this.change(postItemId, (before) => ({ ...before, commentAlert: true }));
    return true;
  }

  clearNotification({ lnkpostitemcustomeruserId, postItemId }: PostItem): Observable<unknown> {
    const body = { clearnotification: 1, lnkpostitemcustomeruserId, postItemId };
    return this.#appServer.update('/posts/clearNotification', body, undefined);
  }

  /** Removes a notification at once, before the posts are reloaded. */
  forgetNotification(postItemId: number): void {
    this.change(postItemId, (post) => ({ ...post, clearnotification: 1 }));
  }

  #post(postItemId: number): PostItem | undefined {
    return this.postsArray.find((post) => post.postItemId === Number(postItemId));
  }

  change(postItemId: number, change: (post: PostItem) => PostItem): void {
    this.list.change((posts) => posts.map((post) => (post.postItemId === Number(postItemId) ? change(post) : post)));
  }
}

/** Whether a post is a notification: it is at most seven days old, for this user, and neither dismissed nor opened yet. */
export const isNotification = ({ startShowing, clearnotification, userId }: PostItem, reader: number): boolean =>
  Date.parse(startShowing ?? '') > Date.now() - sevenDays && String(clearnotification) === '0' && userId === reader;

export const withCommentsRead = (post: PostItem): PostItem => ({
  ...post,
  commentAlert: false,
  comments: post.comments?.map(asRead),
});

const asRead = (comment: PostComment): PostComment => ({
  ...comment,
  unread: false,
  replies: comment.replies?.map(asRead),
});
