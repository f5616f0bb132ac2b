/*
 * Shows one post as a card, both in the feed and on the page of a single post. The texts about its
 * dates are derived from the post and the clock, while a translation is fetched on demand and held
 * beside the post, which stays unchanged. Sending the notification again asks for confirmation
 * first and then saves a newly fetched copy of the post with a flag set.
 */
import { booleanAttribute, Component, computed, inject, input, signal } from '@angular/core';
import { RouterLink } from '@angular/router';

import { Clock } from '../../core/current/clock';
import { NoticeService } from '../../core/notices/notice.service';
import { injectOnNewest } from '../../core/requests/newest';
import { LoginService } from '../../core/session/login.service';
import { timeAgo } from '../../shared/dates/days';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import { PostSurveyComponent } from '../answering/post-survey.component';
import { PostItemCommentsComponent } from '../comments/post-item-comments.component';
import { FeedService } from '../feed.service';
import { PostHtmlComponent } from '../post-html.component';
import { PostItemMediaComponent } from '../post-item-media.component';
import type { PostItem } from '../post.model';
import { countComments } from '../thread';

/** The card of a post, with its media, surveys and comments. */
@Component({
  selector: 'app-post-item',
  imports: [
    buttonParts,
    RouterLink,
    PostHtmlComponent,
    PostItemCommentsComponent,
    PostItemMediaComponent,
    PostSurveyComponent,
  ],
  templateUrl: './post-item.component.html',
  styleUrl: './post-item.component.scss',
})
export class PostItemComponent {
  readonly #dialogs = injectDialogs();
  readonly #clock = inject(Clock);
  readonly #feed = inject(FeedService);
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();
  protected readonly login = inject(LoginService);

  /**
   * Replaced by the parent when the post changes, for instance after a new comment; the computed
   * values below then follow.
   */
  readonly post = input.required<PostItem>();
  /** Whether the post is shown on a page of its own. */
  readonly permalink = input(false, { transform: booleanAttribute });

  protected readonly showChat = signal(true);
  protected readonly translation = signal<Pick<PostItem, 'title' | 'body'> | undefined>(undefined);
  protected readonly commentCount = computed(() => countComments(this.post().comments));
  /**
   * A post without a start is handled first, as there is no date to parse. A start one hour ahead
   * of the clock gives "Will be posted", while a start equal to the clock or before it gives
   * "Posted".
   */
  protected readonly posted = computed(() => {
    const { startShowing } = this.post();
    if (!startShowing) return 'Not posted yet';
    const isComing = Date.parse(startShowing) > this.#clock.now();
    return `${isComing ? 'Will be posted' : 'Posted'} ${timeAgo(startShowing)}`;
  });
  /**
   * Without an end date the parse gives NaN, and any comparison with NaN is false, so such a post
   * never counts as ended.
   */
  protected readonly hasEnded = computed(() => Date.parse(this.post().stopShowing ?? '') < this.#clock.now());

  protected translate(): void {
    this.#feed.translatePost(this.post().postItemId, this.login.user.languageCode).subscribe({
      next: (translation) => this.translation.set(translation),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  protected async resend(): Promise<void> {
    const question = { title: 'Post Notification', message: 'Are you sure you want to resend this post notification?' };
    if (!(await this.#dialogs.confirm(question))) return;
    // The card may hold an older state of the post, so the data to save comes from a new request.
    // Saving the card's own copy could overwrite changes made elsewhere.
    this.#onNewest(this.#feed.getPostDetails(this.post().postItemId), (post) =>
      this.#feed.savePost({ ...post, forceNotification: true }),
    ).subscribe(this.#notices.outcome('Notification Sent'));
  }
}
