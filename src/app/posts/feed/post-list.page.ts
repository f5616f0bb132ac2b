/*
 * Shows the feed as a list of cards that grows as the user reaches its end. The rows belong to the
 * shared list behind FeedService; this page only asks for them to be loaded, when it opens, after
 * sorting and, through the service, when the Active switch changes. The switch starts off and
 * takes its stored position once the device has returned it.
 */
import { Component, inject, signal } from '@angular/core';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { TranslationService } from '../../core/translation.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { FeedService } from '../feed.service';
import { PostsService } from '../posts.service';
import { PostItemComponent } from './post-item.component';

const postSortDialog = lazyDialog(() => import('./post-sort.dialog'));

/** The news feed for staff. */
@Component({
  selector: 'app-post-list',
  imports: [listParts, MatSlideToggle, PostItemComponent],
  template: `
    <app-list-page
      heading="Feed"
      what="posts"
      icon="view_stream"
      [emptyHeading]="activeToggle() ? 'No active posts' : ''"
      emptyText="This page shows news for you and your colleagues."
      [list]="list"
    >
      <mat-slide-toggle pageActions [checked]="activeToggle()" (change)="showActive($event.checked)"
        >Active</mat-slide-toggle
      >
      <button pageActions matButton type="button" [disabled]="!list.rows().length" (click)="sort()">Sort</button>
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />Add New Post</a>
      <a whenEmpty matButton="tonal" routerLink="new">Write a post</a>
      @for (post of list.shown(); track post.postItemId) {
        <app-post-item [post]="post" />
      }
      @if (list.shown().length < list.rows().length) {
        <app-list-end [drawn]="list.shown().length" (reached)="list.drawMore()" />
      }
    </app-list-page>
  `,
})
export class PostListComponent {
  readonly #dialogs = injectDialogs();
  readonly #feed = inject(FeedService);
  readonly #posts = inject(PostsService);

  /** The posts. Two of them fill a screen, so the others are rendered after these. */
  protected readonly list = new ListView(this.#feed.list, { atOnce: 2 });
  protected readonly activeToggle = signal(false);

  constructor() {
    this.#posts.getPosts();
    inject(TranslationService).getSystemTranslations();
    // Reading the preference is asynchronous, so the page is created with the switch off and
    // corrected afterwards.
    void this.#feed.showsActiveOnly().then((isOn) => this.activeToggle.set(isOn));
  }

  /**
   * The signal is set at once, so the switch and the heading for an empty list do not wait for
   * storage. The service then stores the choice and requests the posts itself.
   */
  protected showActive(isOn: boolean): void {
    this.activeToggle.set(isOn);
    void this.#feed.saveShowActive(isOn);
  }

  protected async sort(): Promise<void> {
    await this.#dialogs.open(postSortDialog);
    // Runs whether or not an order was saved, as the dialog's result is not looked at. The dialog
    // itself does not touch the list.
    this.#posts.getPosts();
  }
}
