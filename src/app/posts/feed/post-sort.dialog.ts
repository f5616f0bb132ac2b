/*
 * Lets the user drag posts within two groups and saves one common order for both. The groups are
 * filled from the shared list when the dialog is created, and each keeps its order in a signal of
 * its own that a move overwrites. Nothing reaches the server or the shared list until the user
 * saves.
 */
import { Component, inject, signal } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { orderParts } from '../../shared/lists/orderable';
import { buttonParts } from '../../shared/page/button-parts';
import { FeedService } from '../feed.service';
import { ordinaryPost } from '../post.model';

/** A dialog to reorder the posts. Sticky posts are reordered separately from the others. */
@Component({
  selector: 'app-post-sort',
  imports: [buttonParts, DialogComponent, orderParts],
  template: `
    <app-dialog heading="Sort Posts">
      <p>Only you see the posts in this order.</p>
      @for (group of groups; track group.name) {
        <h3>{{ group.name }}</h3>
        <ol [appOrderable]="group.posts()" (moved)="group.posts.set($event.shown)">
          @for (post of group.posts(); track post.postItemId) {
            <li [appOrderRow]="post">
              <button [appOrderHandle]="post.title"><mat-icon svgIcon="drag_handle" /></button>{{ post.title }}
            </li>
          } @empty {
            <li class="none">There are no posts yet</li>
          }
        </ol>
      }
      <button dialogActions matButton="filled" type="button" (click)="save()">Save</button>
    </app-dialog>
  `,
  styles: `
    p {
      margin: 0 0 1rem;
      color: var(--mat-sys-on-surface-variant);
    }
    h3 {
      margin: 0 0 0.25rem;
      font: var(--mat-sys-title-small);
    }
    ol {
      margin: 0 0 1rem;
      padding: 0;
    }
    li {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      min-height: 2.5rem;
      border-top: 1px solid var(--mat-sys-outline-variant);
      overflow-wrap: anywhere;
    }
    .none {
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class PostSortComponent {
  readonly #feed = inject(FeedService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog();

  /**
   * The rows are read once and not in a computed, so a list that reloads behind the dialog does
   * not undo what the user has moved. Posts with another systemOrder are left out and get no index
   * on saving. This field must come after the feed service and before the groups, because fields
   * are initialized from top to bottom.
   */
  readonly #ordinary = this.#feed.list.rows().filter(({ systemOrder }) => Number(systemOrder) === ordinaryPost);
  /**
   * The order of these two entries matters beyond the display: saving numbers the posts in this
   * sequence, so sticky posts come first.
   */
  protected readonly groups = [
    { name: 'Sticky', posts: signal(this.#ordinary.filter(({ sticky }) => sticky)) },
    { name: 'Standard', posts: signal(this.#ordinary.filter(({ sticky }) => !sticky)) },
  ];

  protected save(): void {
    // The index runs on across the groups. Two sticky and three standard posts get 0 and 1, then
    // 2, 3 and 4. An empty group adds nothing, and the numbering still starts at 0.
    const entries = this.groups.flatMap(({ posts }) => posts()).map(({ postItemId }, index) => ({ postItemId, index }));
    this.#feed.saveOrder(entries).subscribe({
      next: () => {
        void this.#notices.show('Post Order Saved');
        this.dialog.close();
      },
      // The dialog stays open after a failure, with the order as the user left it, so saving can
      // be repeated.
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
