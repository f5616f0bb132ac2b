import { Component, computed, inject, input, output } from '@angular/core';

import { Clock } from '../../core/current/clock';
import { timeAgo } from '../../shared/dates/days';
import { buttonParts } from '../../shared/page/button-parts';
import { MarkComponent } from '../../shared/page/mark.component';
import { ProgressComponent } from '../../shared/page/progress.component';

/**
 * The frame of a report's card, for both kinds of report. Elements marked with `cardHandle` appear before the title, buttons
 * marked with `cardActions` after it.
 */
@Component({
  selector: 'app-report-frame',
  imports: [buttonParts, MarkComponent, ProgressComponent],
  host: { role: 'group', '[attr.aria-label]': 'heading()' },
  templateUrl: './report-frame.component.html',
  styleUrl: './report-frame.component.scss',
})
export class ReportFrameComponent {
  readonly heading = input.required<string>();
  readonly description = input<string | null>();
  readonly hasChild = input(false);
  readonly open = input.required<boolean>();
  readonly busy = input(false);
  /** The error text if the report couldn't be loaded. */
  readonly failure = input('');
  readonly updated = input<string>();

  readonly toggled = output();
  readonly retried = output();
  readonly removed = output();

  readonly #clock = inject(Clock);
  protected readonly age = computed(
    () => (this.#clock.now(), timeAgo(this.updated()).replace(/^(in )?\d+ seconds?.*/, 'a few seconds ago')),
  );
}
