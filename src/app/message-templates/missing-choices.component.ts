import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { ListSource } from '../core/loaded-list';

/** Says so above a form when lists that its fields choose from didn't come. */
@Component({
  selector: 'app-missing-choices',
  imports: [MatButton],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (failed()[0]; as first) {
      <p class="list-failure" role="alert">
        <span>Some choices couldn't be loaded. {{ first.failure() }}</span>
        <button matButton type="button" (click)="retry()">Try again</button>
      </p>
    }
  `,
  styles: ':host { display: contents; }',
})
export class MissingChoicesComponent {
  readonly lists = input.required<ListSource[]>();
  protected readonly failed = computed(() => this.lists().filter((list) => list.failure()));

  protected retry(): void {
    for (const list of this.failed()) list.retry();
  }
}
