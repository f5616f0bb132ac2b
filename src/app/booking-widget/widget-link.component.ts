/*
 * Shows a read-only address with a button that copies it, and reports the result as a notice. The
 * address is computed from a setting and the two inputs, so it follows a change of either input.
 * `widgetAddress` returns empty text for a setting that it can't use, and this also hides the
 * whole section.
 */
import { CdkCopyToClipboard } from '@angular/cdk/clipboard';
import { Component, computed, inject, input } from '@angular/core';
import { MatInputModule } from '@angular/material/input';

import { ConfigService } from '../core/config.service';
import { NoticeService } from '../core/notices/notice.service';
import { buttonParts } from '../shared/page/button-parts';
import { widgetAddress } from './widget-address';

/** A link that opens the booking widget with a certain room or building. Hidden if the customer has no widget. */
@Component({
  selector: 'app-widget-link',
  imports: [buttonParts, CdkCopyToClipboard, MatInputModule],
  template: `
    @if (widgetShareUrl(); as address) {
      <section>
        <h2>Booking Widget URL</h2>
        <mat-form-field>
          <mat-label>Direct URL</mat-label>
          <input matInput readonly [value]="address" />
          <button
            matSuffix
            matIconButton
            type="button"
            aria-label="Copy the address"
            [cdkCopyToClipboard]="address"
            (cdkCopyToClipboardCopied)="copied($event)"
          >
            <mat-icon svgIcon="content_copy" />
          </button>
        </mat-form-field>
      </section>
    }
  `,
  styles: ':host { display: contents; } mat-form-field { width: 100%; }',
})
export class WidgetLinkComponent {
  readonly #config = inject(ConfigService);
  readonly #notices = inject(NoticeService);

  /**
   * Used as the name of the query parameter: `unitId` with the id 57 gives `unitId=57`, replacing
   * any `unitId` that the setting already contains.
   */
  readonly parameter = input.required<'unitId' | 'buildingId'>();
  readonly id = input.required<number>();

  protected readonly widgetShareUrl = computed(() =>
    widgetAddress(this.#config.check('SETTINGS_BOOKINGWIDGET_URL'), this.parameter(), this.id()),
  );

  protected copied(success: boolean): void {
    // Copying can fail in the browser. The address remains in the field, where the user can still
    // select it.
    void this.#notices.show(success ? 'Copied URL' : 'Failed to copy. Try to copy manually');
  }
}
