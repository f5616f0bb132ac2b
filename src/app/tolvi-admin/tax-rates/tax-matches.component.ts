/*
 * Shows the matches of a tax rate search as a read-only table, one row per place. A place counts
 * as having a rate if it has a `taxrateId`; without one, the row is highlighted and says so in the
 * date column. Percentage, nightly and daily amounts that are zero or missing are left blank.
 */
import { Component, input } from '@angular/core';

import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { TableComponent } from '../../shared/lists/table.component';
import { MoneyPipe } from '../../shared/money/money.pipe';
import type { TaxRateMatch } from '../tolvi-admin.model';

/**
 * Expects a fraction, the form in which the update sends the rate: 0.0625 is shown as 6.25%. More
 * than four decimals are rounded, so 0.071234567 becomes 7.1235%. One formatter is shared by all
 * rows, since creating one is costly.
 */
const percent = new Intl.NumberFormat('en-US', { style: 'percent', maximumFractionDigits: 4 });

/** Lists the found places with their current tax rates. */
@Component({
  selector: 'app-tax-matches',
  imports: [MoneyPipe, ShownDatePipe, TableComponent],
  template: `
    <app-table class="small wide" tabindex="0" role="group" aria-label="Matches">
      <thead>
        <tr>
          <th class="figure">Percentage</th>
          <th class="figure">Nightly</th>
          <th class="figure">Daily</th>
          <th class="figure">Threshold</th>
          <th>Start Date</th>
          <th>State</th>
          <th>County</th>
          <th>City</th>
          <th>Zip Code</th>
        </tr>
      </thead>
      <tbody>
        @for (match of matches(); track $index) {
          <tr [class.without]="!match.taxrateId">
            <td class="figure">{{ match.taxratepercentage ? percent.format(match.taxratepercentage) : '' }}</td>
            <td class="figure">{{ match.taxratenightly ? (match.taxratenightly | money) : '' }}</td>
            <td class="figure">{{ match.taxratedaily ? (match.taxratedaily | money) : '' }}</td>
            <td class="figure">{{ match.taxableThreshold }}</td>
            <td>{{ match.taxrateId ? (match.startDate | shownDate) : 'No current rate' }}</td>
            <td>{{ match.state }}</td>
            <td>{{ match.county }}</td>
            <td>{{ match.city }}</td>
            <td>{{ match.zip }}</td>
          </tr>
        }
      </tbody>
    </app-table>
  `,
  styles: `
    td {
      white-space: nowrap;
    }
    .without {
      background: var(--mat-sys-error-container);
    }
  `,
})
export class TaxMatchesComponent {
  readonly matches = input.required<TaxRateMatch[]>();

  /**
   * A template can reach only members of its class, not constants of the module, so the formatter
   * is passed on here.
   */
  protected readonly percent = percent;
}
