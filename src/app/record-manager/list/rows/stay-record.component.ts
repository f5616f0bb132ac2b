/*
 * Derives what a row shows about its stay from the stay itself, the display settings and the
 * workflow texts. Everything is computed, so a new stay or a changed signal updates the cells
 * without further calls. The only action is to open the popover with the stay's actions, which
 * receives the same stay object.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatAnchor } from '@angular/material/button';

import type { StayRecord } from '../../../records/record.model';
import { RecordsService } from '../../../records/records.service';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { buttonParts } from '../../../shared/page/button-parts';
import { ProgressComponent } from '../../../shared/page/progress.component';
import { RecordDisplay } from '../record-display.service';
import { WorkflowTextsService } from '../workflow-texts.service';
import { labelChips, messageMarks } from './record-marks';
import type { RowLayout } from './record-rows';
import { buildingText, companyText, isRoomDue, ratingText, roomNumber, stayDates } from './stay-texts';

const stayActionsDialog = lazyDialog(() => import('./stay-actions.component'));

/** The details of the stay in a record's row. They are grid cells or lines of that row. */
@Component({
  selector: 'app-stay-record',
  imports: [buttonParts, MatAnchor, ProgressComponent],
  templateUrl: './stay-record.component.html',
  styleUrl: './stay-record.component.scss',
  host: { '[class]': 'layout() === "card" ? "card" : "columns " + layout()' },
})
export class StayRecordComponent {
  readonly #dialogs = injectDialogs();
  readonly records = inject(RecordsService);
  readonly #texts = inject(WorkflowTextsService);
  readonly display = inject(RecordDisplay);

  readonly stay = input.required<StayRecord>();
  /** The name of the person, as the row shows it. */
  readonly name = input.required<string>();
  readonly linked = input(false);
  readonly layout = input<RowLayout>('card');
  readonly open = input(true);

  /**
   * Computed once and passed on to `roomDue`, so both judge the stay by the same moment.
   */
  readonly moment = computed(() => this.display.momentOf(this.stay()));
  readonly dates = computed(() => stayDates(this.stay()));
  readonly room = computed(() => roomNumber(this.stay()));
  readonly roomDue = computed(() => isRoomDue(this.stay(), this.moment()));
  readonly company = computed(() => companyText(this.stay()));
  /**
   * The settings alone decide which facts remain. A fact that is switched on stays in the list
   * even if the stay has no text for it.
   */
  readonly facts = computed(() => {
    const { loyaltyStatusDescription, rateCode } = this.stay();
    const [shows, words] = [this.display.shows(), this.display.words()];
    return [
      { shown: shows.roomDetails, icon: 'domain', label: 'Building', text: buildingText(this.stay()) },
      { shown: shows.loyalty, icon: 'loyalty', label: words.loyalty, text: loyaltyStatusDescription },
      { shown: shows.rating, icon: 'star', label: 'Rating', text: ratingText(this.stay()) },
      { shown: shows.rateCode, icon: 'local_activity', label: 'Rate Code', text: rateCode },
    ].filter(({ shown }) => shown);
  });
  readonly messages = computed(() => messageMarks(this.stay(), this.#texts.tooltip));
  /**
   * `labelChips` leaves out the same labels as `stayRow` does when it adds the height for chips.
   * If the two differed, a row's content would no longer match its calculated height.
   */
  readonly chips = computed(() => (this.display.showLabels() ? labelChips(this.stay()) : []));
  readonly children = computed(() => this.records.childStays(this.stay()));
  /**
   * Judged by the stay's own counters, so it is known before any child stay has been loaded. Type
   * 2 with the counts 0, 3 and 0 gives true. Type 2 with counts that are all 0 or missing gives
   * false, and so does any other type.
   */
  readonly hasChildren = computed(() => {
    const { guestinstancetypeId, arrivalcnt, inhousecnt, chkoutcnt } = this.stay();
    return guestinstancetypeId === 2 && Boolean(arrivalcnt || inhousecnt || chkoutcnt);
  });

  /**
   * The click event goes along with the stay, since a popover belongs to the place where it was
   * opened. The result isn't awaited, because the actions do their own follow-up work.
   */
  openActions(click: Event): void {
    void this.#dialogs.popover(click, stayActionsDialog, this.stay());
  }
}
