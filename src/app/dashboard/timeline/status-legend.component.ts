/*
 * Turns the guest statuses of the dashboard into legend entries, each a name next to a swatch in
 * its background and border color. The entries are computed from a signal, so the legend follows
 * when the statuses are loaded again. Spacing and swatch width can be set from outside through two
 * CSS variables.
 */
import { Component, computed, inject } from '@angular/core';

import { barColors } from '../../shared/page/colors';
import { DashboardService } from '../dashboard.service';

/** Explains the colors of the stays. The parent component arranges the entries. */
@Component({
  selector: 'app-status-legend',
  template: `
    @for (status of statuses(); track $index) {
      <span><i [style.background]="status.background" [style.border-color]="status.border"></i>{{ status.name }}</span>
    }
  `,
  styles: `
    span {
      display: flex;
      align-items: center;
      gap: var(--legend-gap, 0.375rem);
      white-space: nowrap;
    }
    i {
      box-sizing: border-box;
      width: var(--legend-swatch, 0.75rem);
      height: 0.75rem;
      border: 1px solid;
      forced-color-adjust: none;
      border-radius: 0.25rem;
    }
  `,
})
export class StatusLegendComponent {
  readonly #statuses = inject(DashboardService).guestStatuses;

  protected readonly statuses = computed(() =>
    this.#statuses.rows().map((status) => ({ name: status.statusFlagDesc, ...barColors(status.colordashboard) })),
  );
}
