import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { ListSource } from '../core/loaded-list';

/** Says so above a form when the reply that several of its fields choose from didn't come. */
@Component({
  selector: 'app-missing-choices',
  imports: [MatButton],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (list().failure(); as failure) {
      <p class="list-failure" role="alert">
        <span>Some choices couldn't be loaded. {{ failure }}</span>
        <button matButton type="button" (click)="list().retry()">Try again</button>
      </p>
    }
  `,
  styles: ':host { display: contents; }',
})
export class MissingChoicesComponent {
  readonly list = input.required<ListSource>();
}
