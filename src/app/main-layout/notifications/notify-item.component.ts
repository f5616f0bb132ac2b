/*
 * Shows one notify card and fills its progress bar from a timer that starts after the first
 * render. The timer only moves the bar: it doesn't remove the card when the bar is full. Both
 * buttons remove the card through the shared service, and "View" then also opens the page of its
 * action. The timer ends when the component is destroyed.
 */
import { afterNextRender, Component, DestroyRef, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { interval } from 'rxjs';

import { type NotifyItem, NotifyService } from '../../core/notices/notify.service';
import { buttonParts } from '../../shared/page/button-parts';
import { ProgressComponent } from '../../shared/page/progress.component';

/** A notify card. Its progress bar shows how long it stays. */
@Component({
  selector: 'app-notify-item',
  imports: [buttonParts, ProgressComponent],
  host: { role: 'status' },
  template: `
    @let shown = item();
    @if (shown.title) {
      <strong>
        @if (shown.icon) {
          <mat-icon [svgIcon]="shown.icon" aria-hidden="true" />
        }
        {{ shown.title }}
      </strong>
    }
    <p>{{ shown.body }}</p>
    <app-progress [value]="progress()" aria-label="Time left" />
    <footer>
      <button matButton (click)="notify.remove(shown)">Dismiss</button>
      @if (shown.action) {
        <button matButton (click)="view()">View</button>
      }
    </footer>
  `,
  styles: `
    :host {
      display: block;
      width: min(300px, calc(100vw - 2rem));
      padding: 0.875rem 1rem 0.375rem;
      box-sizing: border-box;
      border-radius: 0.75rem;
      color: var(--mat-sys-inverse-on-surface);
      background: var(--mat-sys-inverse-surface);
      box-shadow: var(--mat-sys-level3);
      --progress-color: var(--mat-sys-inverse-primary);
      --mat-button-text-label-text-color: var(--mat-sys-inverse-primary);
    }
    strong,
    footer {
      display: flex;
      align-items: center;
      gap: 0.5rem;
    }
    /* "View" shows the whole message. */
    p {
      display: -webkit-box;
      margin: 0.25rem 0 0.75rem;
      overflow: hidden;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 4;
    }
    footer {
      justify-content: space-between;
      margin: 0.25rem -0.5rem 0;
    }
  `,
})
export class NotifyItemComponent {
  readonly #router = inject(Router);
  readonly notify = inject(NotifyService);
  readonly item = input.required<NotifyItem>();
  readonly progress = signal(0);

  constructor() {
    // Taken here because the render callback runs outside the injection context, where
    // takeUntilDestroyed can't find it by itself.
    const destroyed = inject(DestroyRef);
    // The required input has no value yet in the constructor, so reading it there would throw.
    afterNextRender(() => {
      const { duration = 0 } = this.item();
      // Longer cards get more and smaller steps, so that the bar doesn't visibly jump.
      const steps = duration < 16_000 ? 100 : 300;
      // The bar is full 300 ms before the duration ends. With 8300 ms there are 100 steps of 80
      // ms: the first tick (step 0) gives 1, and step 99 gives 100 after 8000 ms. Later ticks stay
      // at 100.
      interval((duration - 300) / steps)
        .pipe(takeUntilDestroyed(destroyed))
        .subscribe((step) => this.progress.set(Math.min(100, ((step + 1) * 100) / steps)));
    });
  }

  /**
   * An action is either a URL as a string or a list of router commands, and each needs its own
   * router method.
   */
  view(): void {
    const { action = '/' } = this.item();
    this.notify.remove(this.item());
    void (typeof action === 'string' ? this.#router.navigateByUrl(action) : this.#router.navigate(action));
  }
}
