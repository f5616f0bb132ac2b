/*
 * Lists a post's top-level comments, with the form for a new one below them. Replies are drawn
 * inside their comment, so they do not count towards the limit here.
 */
import { Component, computed, input, signal } from '@angular/core';

import { buttonParts } from '../../shared/page/button-parts';
import type { PostComment } from '../post.model';
import { PostCommentComponent } from './post-comment.component';
import { PostItemCommentFormComponent } from './post-item-comment-form.component';

/**
 * Has to stay above zero: it is negated for slice, and slice(-0) would return the whole list.
 */
const truncateComments = 2;

/** The comments of a post and the form for a new one. Only the last comments are shown until the user opens the others. */
@Component({
  selector: 'app-post-item-comments',
  imports: [buttonParts, PostCommentComponent, PostItemCommentFormComponent],
  template: `
    @if (shown().length < comments().length) {
      <button matButton type="button" (click)="showAll.set(true)"><mat-icon svgIcon="unfold_more" />Show All</button>
    }
    @for (comment of shown(); track comment.communicationId) {
      <app-post-comment [comment]="comment" />
    }
    <app-post-item-comment-form [postId]="postId()" />
  `,
  styles: ':host { display: grid; grid-template-columns: minmax(0, 1fr); gap: 0.5rem; }',
})
export class PostItemCommentsComponent {
  readonly postId = input.required<number>();
  readonly comments = input.required<PostComment[]>();

  protected readonly showAll = signal(false);
  /**
   * A negative start counts from the end: of five comments the fourth and fifth are shown, along
   * with the button. With two or fewer, slice returns them all, the lengths are equal and the
   * button is absent.
   */
  protected readonly shown = computed(() =>
    this.showAll() ? this.comments() : this.comments().slice(-truncateComments),
  );
}
