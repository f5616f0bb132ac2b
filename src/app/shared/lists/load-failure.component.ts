import { Component, computed, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { ListSource } from '../../core/requests/loaded-list';

/** One error line with "Try again" for several lists that a page needs. It is empty while none of them has failed. */
@Component({
  selector: 'app-load-failure',
  imports: [MatButton],
  template: `
    @if (failed()[0]; as first) {
      <p class="list-failure" role="alert">
        <span>The {{ what() }} couldn't be loaded. {{ first.failure() }}</span>
        <button matButton type="button" (click)="retry()">Try again</button>
      </p>
    }
  `,
  styles: ':host { display: contents; }',
})
export class LoadFailureComponent {
  readonly lists = input.required<readonly ListSource[]>();
  readonly what = input('choices');

  protected readonly failed = computed(() => this.lists().filter((list) => list.failure()));

  protected retry(): void {
    for (const list of this.failed()) list.retry();
  }
}
