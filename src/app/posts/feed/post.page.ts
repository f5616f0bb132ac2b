/*
 * Loads the post named in the route and shows it as a card. It holds a copy of its own, apart from
 * the feed's shared list, so it listens to new comments and read marks itself and applies them to
 * that copy. The post is treated as a list of one row, which lets the page use the same loading
 * and state parts as lists do.
 */
import { Component, effect, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';

import { keepCurrent } from '../../core/requests/keep-current';
import { LoadedList } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import { listParts } from '../../shared/lists/list-parts';
import { PageComponent } from '../../shared/page/page.component';
import { FeedService } from '../feed.service';
import type { PostItem } from '../post.model';
import { PostsService, withCommentsRead } from '../posts.service';
import { withComment } from '../thread';
import { PostItemComponent } from './post-item.component';

/** The page of a single post. The notifications under the bell lead here. */
@Component({
  selector: 'app-post-page',
  imports: [listParts, PageComponent, PostItemComponent],
  template: `
    <app-page heading="Post" [loading]="loaded.loading()">
      <a pageActions matButton routerLink="/main/posts"><mat-icon svgIcon="arrow_back" />All posts</a>
      <app-list-state what="post" [list]="loaded">
        @for (post of loaded.rows(); track post.postItemId) {
          <app-post-item permalink [post]="post" />
        }
      </app-list-state>
    </app-page>
  `,
})
export class PostPageComponent {
  readonly #feed = inject(FeedService);

  readonly postId = input.required<string>();

  /** The post, as a list with one row. */
  protected readonly loaded = new LoadedList((id: string) => this.#feed.getPostDetails(id).pipe(map((post) => [post])));

  constructor() {
    inject(TranslationService).getSystemTranslations();
    // A required input has no value yet in the constructor, so it is read in an effect. The effect
    // also loads again if the router keeps this page and changes only the id.
    effect(() => this.loaded.load(this.postId()));
    keepCurrent(() => this.loaded.renew());
    const { comments, commentRead } = inject(PostsService);
    // The stream comes from a service that outlives the page, so the subscription has to end with
    // the page.
    comments
      .pipe(takeUntilDestroyed())
      .subscribe((said) => this.#change(said.postItemId, (post) => withComment(post, said)));
    commentRead.pipe(takeUntilDestroyed()).subscribe((id) => this.#change(id, withCommentsRead));
  }

  /**
   * The events concern any post, so an id that is not shown here leaves the row as it is. Number
   * also accepts an id that arrives as a string: "12" matches post 12.
   */
  #change(id: number, change: (post: PostItem) => PostItem): void {
    this.loaded.change((posts) => posts.map((post) => (post.postItemId === Number(id) ? change(post) : post)));
  }
}
