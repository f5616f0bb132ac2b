/*
 * Lists the options of the open record as expansion panels and composes each header from the
 * option and three lookup lists: rooms, lease rate types and statuses. The constructor requests
 * the lookups once, and the options each time `activeRecordData` emits. Since a lookup may still
 * be missing when a header is drawn, the header texts have fallbacks or leave the part out. The
 * form of a card sits in a lazy template, so it is created when its panel is first opened.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatExpansionModule } from '@angular/material/expansion';

import { DealsService } from '../../../records/deals.service';
import type { Deal } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { RoomsService } from '../../../rooms/rooms.service';
import { shownDate } from '../../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { shownMoney } from '../../../shared/money/money.model';
import { buttonParts } from '../../../shared/page/button-parts';
import { OptionCardComponent } from './option-card.component';

/**
 * The dynamic import keeps the dialog's code out of this panel's bundle until it is needed.
 */
const newOptionDialog = lazyDialog(() => import('./new-option.dialog'));

/** The panel with the options (rooms on offer) of the open record. Each card opens a form. */
@Component({
  selector: 'app-record-deals',
  imports: [buttonParts, ListStateComponent, MatExpansionModule, OptionCardComponent],
  template: `
    <header class="tools">
      <button matButton="tonal" type="button" (click)="newOptionClicked()"><mat-icon svgIcon="add" />Add Option</button>
    </header>
    <app-list-state
      what="options"
      icon="sell"
      emptyText="An option holds a unit while a lease is negotiated."
      [list]="deals.list"
    >
      @for (deal of deals.list.rows(); track deal.dealId) {
        <mat-expansion-panel #card [expanded]="$first" (reveal)="card.open()">
          <mat-expansion-panel-header>
            <span class="summary">
              <strong>{{ roomOf(deal) }}</strong>
              <small>{{ termsOf(deal) }}</small>
            </span>
            @if (statusOf(deal); as status) {
              <span class="badge">{{ status }}</span>
            }
          </mat-expansion-panel-header>
          <ng-template matExpansionPanelContent><app-option-card [deal]="deal" /></ng-template>
        </mat-expansion-panel>
      }
    </app-list-state>
  `,
  styles: `
    @use '../../../shared/blocks/tools';

    mat-expansion-panel {
      margin-top: 0.75rem;
      border: 1px solid var(--mat-sys-outline-variant);

      --mat-expansion-container-elevation-shadow: none;
      --mat-expansion-container-background-color: var(--panel-surface);
    }
    /* These variables are set on the header, not on the card, because panels inside the card would inherit them. */
    mat-expansion-panel-header {
      --mat-expansion-header-collapsed-state-height: auto;
      --mat-expansion-header-expanded-state-height: auto;
    }
    .summary {
      display: grid;
      flex: 1;
      padding-block: 0.625rem;
      font: var(--mat-sys-body-medium);
    }
    small {
      color: var(--mat-sys-on-surface-variant);
    }
    .badge {
      align-self: center;
      margin-inline: 0.5rem 1rem;
    }
  `,
})
export class RecordDealsComponent {
  readonly #dialogs = injectDialogs();
  readonly #rooms = inject(RoomsService);
  protected readonly deals = inject(DealsService);

  /**
   * `takeUntilDestroyed()` without an argument needs an injection context, so the subscription has
   * to be made here and not in a later method. It ends with the component.
   */
  constructor() {
    this.#rooms.get();
    // The rows serve two places: `termsOf` in the headers and the select field in the option
    // forms.
    this.#rooms.leaseRateTypes.loadOnce();
    // Besides the badges, the status select and the preselected status of a new option depend on
    // this request.
    this.deals.getDealStatuses();
    inject(OpenRecordService)
      .activeRecordData.pipe(takeUntilDestroyed())
      .subscribe(() => this.deals.getDeals());
  }

  newOptionClicked(): void {
    void this.#dialogs.open(newOptionDialog);
  }

  /**
   * Prefers the room from the loaded list and falls back to the texts that the option itself
   * carries. A room with number 12 and type Studio gives "12 · Studio". If the type is missing
   * everywhere, "12" remains, and with no text at all the header says "Option", so it is never
   * blank.
   */
  protected roomOf({ customerTabletId, label, roomTypeName }: Deal): string {
    const room = this.#rooms.obj.rooms.find(({ customerTabletid }) => customerTabletid === customerTabletId);
    return [room?.LocationNumber ?? label, room?.roomTypeName ?? roomTypeName].filter(Boolean).join(' · ') || 'Option';
  }

  /**
   * Returns undefined while the statuses are loading or if the id isn't among them. The template
   * then leaves out the badge.
   */
  protected statusOf(deal: Deal) {
    return this.deals.dealStatuses.rows().find(({ dealStatusId }) => dealStatusId === deal.dealStatusId)
      ?.dealStatusName;
  }

  /**
   * Joins the rate and the expiration date, leaving out what is missing. A rate of 0 counts as
   * missing, because `estimatedSize && …` yields 0 and `filter(Boolean)` removes it. With a date
   * alone the text is "until …", and with neither it is empty.
   */
  protected termsOf({ estimatedSize, leaseratetypeId, expirationDate }: Deal): string {
    const type = this.#rooms.leaseRateTypes.rows().find((rateType) => rateType.leaseratetypeId === leaseratetypeId);
    const rate = estimatedSize && `${shownMoney(estimatedSize)} ${type?.leaseratetypeName ?? ''}`;
    return [rate, expirationDate && `until ${shownDate(expirationDate, 'longDay')}`].filter(Boolean).join(' · ');
  }
}
