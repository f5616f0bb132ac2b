/*
 * Shows the details of one item in a popover. The opener passes the item as dialog data, and it
 * stays the same while the card is open. The details are built as one list of names and values,
 * from which empty ones are removed, so the template needs no condition for each line. A link to
 * the record appears if the user may open it, and the child records are added if the item has a
 * stay id.
 */
import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { RouterLink } from '@angular/router';

import { ConfigService } from '../../core/config.service';
import { countsDays } from '../../records/counts-days';
import { shownDate } from '../../shared/dates/shown-date.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { PopoverComponent } from '../../shared/dialogs/popover.component';
import type { DashboardItem } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { ChildRecordsComponent } from './child-records.component';
import { nightsOf } from './geometry';
import { DashboardLinks } from './links';

/** The card with the details of a bar. The bar's magnifier button opens it. */
@Component({
  selector: 'app-item-card',
  imports: [ChildRecordsComponent, RouterLink, MatButton, PopoverComponent],
  template: `
    <app-popover [heading]="item.text ?? ''">
      <header>
        <div>
          <h3>{{ item.text }}</h3>
          @if (shown()['showCompany'] && item.companyname) {
            <p>{{ item.companyname }}</p>
          }
        </div>
        @if (link) {
          <a matButton="tonal" [routerLink]="link" (click)="dialog.close()">View Record</a>
        }
      </header>
      <dl>
        @for (line of lines(); track $index) {
          <div>
            <dt>{{ line.name }}</dt>
            <dd>{{ line.value }}</dd>
          </div>
        }
      </dl>
      @if (item.customerGuestInstanceId; as stayId) {
        <app-child-records [stayId]="stayId" />
      }
    </app-popover>
  `,
  styles: `
    app-popover {
      width: 25rem;
      padding: 1rem;
    }
    header {
      display: flex;
      align-items: start;
      justify-content: space-between;
      gap: 1rem;
    }
    a {
      flex: none;
    }
    h3 {
      margin: 0;
      font: var(--mat-sys-title-medium);
      font-weight: 600;
    }
    p,
    dt {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
    dl {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 0.625rem 1rem;
      margin: 0.75rem 0 0;
    }
    dt {
      font: var(--mat-sys-body-small);
    }
    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class ItemCardComponent {
  readonly #config = inject(ConfigService);
  readonly #dashboard = inject(DashboardService);
  readonly dialog = injectDialog<DashboardItem>();

  /**
   * Fields are initialized in order: dialog must come before item, and item before link.
   */
  protected readonly item = this.dialog.data;
  protected readonly shown = this.#dashboard.configurationObj;
  /**
   * Calculated once, as the item doesn't change. Undefined if the item has no page or the user may
   * not open it, and then the button is left out.
   */
  protected readonly link = inject(DashboardLinks).dashboardItemLink(this.item);
  protected readonly lines = computed(() => {
    // The booked dates take precedence over the item's own. Start, end and the length below must
    // all use this choice, or they would contradict each other.
    const days = this.item.booked ?? this.item;
    const { status, confirmationNumber, noadults, nochildren, guestLabels } = this.item;
    // Decides both the name of the length and how it is counted, so the two can't differ.
    const byDays = countsDays(this.#config);
    return [
      { name: 'Status', value: this.#dashboard.statusNames().get(status) },
      { name: 'Start', value: shownDate(days.start, 'moment') },
      { name: 'End', value: shownDate(days.end, 'unevenMoment') },
      { name: byDays ? 'Number of Days' : 'Number of Nights', value: nightsOf(days) + Number(byDays) },
      { name: 'Confirmation Number', value: confirmationNumber },
      { name: 'Number of Adults', value: noadults },
      { name: 'Number of Children', value: nochildren },
      ...(guestLabels ?? []),
    ].filter(({ value }) => value);
  });
}
