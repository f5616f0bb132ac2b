/*
 * Lists the latest posts from the shared posts service, each with one button to open it and one to
 * dismiss it. Both buttons go through the same private step, which asks the service to clear the
 * post and then updates the list. Only then does it run the callback that differs between the two:
 * a confirmation or a navigation. A failure goes to the notice service instead, and the callback
 * is skipped.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';

import { NoticeService } from '../../core/notices/notice.service';
import type { PostItem } from '../../posts/post.model';
import { PostsService } from '../../posts/posts.service';
import { timeAgo } from '../../shared/dates/days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { PopoverComponent } from '../../shared/dialogs/popover.component';
import { buttonParts } from '../../shared/page/button-parts';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';

/** The list of notifications under the bell. Users can open or dismiss each post. */
@Component({
  selector: 'app-notifications',
  imports: [buttonParts, EmptyStateComponent, PopoverComponent],
  template: `
    <app-popover heading="Notifications" showsHeading>
      @for (post of posts.latestPosts; track post.postItemId) {
        @let title = post.translatedTitle || post.title;
        <div class="row">
          <button class="open" type="button" (click)="openNotification(post)">
            <strong>{{ title }}</strong>
            <small>Posted {{ timeAgo(post.startShowing) }}</small>
          </button>
          <button matIconButton [attr.aria-label]="'Dismiss ' + title" (click)="clearNotification(post)">
            <mat-icon svgIcon="close" />
          </button>
        </div>
      } @empty {
        <app-empty-state icon="notifications" heading="Nothing new" text="New posts for you appear here." />
      }
    </app-popover>
  `,
  styles: `
    .row {
      display: flex;
      align-items: center;
      gap: 0.25rem;
      border-radius: 0.5rem;
    }
    .row:hover {
      background: var(--mat-sys-surface-container-high);
    }
    app-popover {
      width: 24rem;
    }
    strong {
      font-weight: 500;
    }
    .open {
      display: grid;
      flex: 1;
      gap: 0.125rem;
      min-width: 0;
      padding: 0.5rem;
      border: 0;
      color: inherit;
      background: none;
      font: inherit;
      text-align: start;
      overflow-wrap: anywhere;
      cursor: pointer;
    }
    small {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class NotificationsComponent {
  readonly dialog = injectDialog();
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly posts = inject(PostsService);
  /**
   * The template can reach only members of the class, so the imported function needs a field.
   */
  readonly timeAgo = timeAgo;

  clearNotification(post: PostItem): void {
    this.#clear(post, () => void this.#notices.show('Notification has been dismissed'));
  }

  /**
   * A post with a reportId leads to the general reports page. Without one, a post with postItemId
   * 7 opens /main/posts/7.
   */
  openNotification(post: PostItem): void {
    // Closes at once, while the navigation still waits for the answer. Nothing ties the
    // subscription in #clear to this component, so the request goes on after the dialog is gone.
    this.dialog.close();
    this.#clear(
      post,
      () => void this.#router.navigateByUrl(post.reportId ? '/main/reports' : `/main/posts/${post.postItemId}`),
    );
  }

  #clear(post: PostItem, done: () => void): void {
    this.posts.clearNotification(post).subscribe({
      next: () => {
        this.posts.forgetNotification(post.postItemId);
        this.posts.getPosts();
        // Runs right after the reload is requested, without waiting for the new posts.
        done();
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
