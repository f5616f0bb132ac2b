import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { MatProgressBar } from '@angular/material/progress-bar';

/**
 * The frame of every page: title, search and actions on one line, then the content.
 * Mark the search field with `pageSearch` and buttons with `pageActions`; everything else is content.
 */
@Component({
  selector: 'app-page',
  imports: [MatProgressBar],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <header>
      <h1>{{ heading() }}</h1>
      <ng-content select="[pageSearch]" />
      <div class="actions"><ng-content select="[pageActions]" /></div>
      @if (loading()) {
        <mat-progress-bar mode="indeterminate" aria-label="Loading" />
      }
    </header>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 100%;
      padding: 0 var(--page-gap) var(--page-gap);
      box-sizing: border-box;
    }
    header {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem 1rem;
      min-height: 3.5rem;
      padding: 0.5rem 0;
    }
    /* As high as a button beside it, so that it stands at the same place on every page. */
    h1 {
      align-content: center;
      min-height: 2.5rem;
      margin: 0;
      font: var(--mat-sys-title-large);
      font-weight: 600;
    }
    .actions {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem;
      margin-left: auto;
    }
    /* Title and actions share the first line of a phone; the search gets the next. */
    @media (width <= 770px) {
      header {
        min-height: 0;
      }
      h1,
      .actions {
        order: -1;
      }
    }
    mat-progress-bar {
      position: absolute;
      inset: auto 0 0;
    }
  `,
})
export class PageComponent {
  readonly heading = input.required<string>();
  readonly loading = input(false);
}
