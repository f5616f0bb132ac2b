/*
 * Lays out the import page: the workbook import, the import source with its credentials, and a
 * table of past runs. The sections are independent, except that the template reads the loading
 * state of the import source's editor to decide when the log may be rendered. The request for the
 * log doesn't wait for that, since the constructor starts it, so rows may already be there when
 * the section appears. A run has the "Successful" badge only if its login value converts to
 * exactly 1.
 */
import { Component, inject } from '@angular/core';

import { LoadedList } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import { listParts } from '../../shared/lists/list-parts';
import { PageComponent } from '../../shared/page/page.component';
import { GuestImportService } from './guest-import.service';
import { ImportSourceComponent } from './import-source.component';
import { SpreadsheetImportComponent } from './spreadsheet-import.component';

/** Imports guests, rooms and buildings from a spreadsheet or from another system. */
@Component({
  selector: 'app-guest-import',
  imports: [ImportSourceComponent, listParts, PageComponent, SpreadsheetImportComponent],
  template: `
    <app-page heading="Import">
      <div class="sections">
        <section>
          <h2>Spreadsheet Import</h2>
          <app-spreadsheet-import />
        </section>
        <app-import-source #source />
        <!-- Waits for the section above, which would otherwise push this one down when it appears. -->
        @if (!source.editor.loading()) {
          <section>
            <h2>Import Log</h2>
            <app-list-state
              what="import runs"
              icon="history"
              emptyText="This list shows imports from the import source above. Imports of workbooks are not listed here."
              [list]="log"
            >
              <app-table>
                <thead>
                  <tr>
                    <th>Login</th>
                    <th>Started</th>
                    <th class="figure">{{ words.guestWord }}s Received</th>
                    <th class="figure">Inserts</th>
                    <th class="figure">Cancellations</th>
                  </tr>
                </thead>
                <tbody>
                  @for (run of log.rows(); track $index) {
                    @let accepted = +run.successfullLogin === 1;
                    <tr>
                      <td>
                        <span class="badge" [class]="accepted ? 'good' : 'bad'">{{
                          accepted ? 'Successful' : 'Failed'
                        }}</span>
                      </td>
                      <td class="state">{{ run.startdate | shownDate: 'moment' }}</td>
                      <td class="figure">{{ run.guestsReceived }}</td>
                      <td class="figure">{{ run.numberOfInserts }}</td>
                      <td class="figure">{{ run.numberOfCancellations }}</td>
                    </tr>
                  }
                </tbody>
              </app-table>
            </app-list-state>
          </section>
        }
      </div>
    </app-page>
  `,
})
export class GuestImportComponent {
  readonly #service = inject(GuestImportService);
  /**
   * Supplies the word for guests in a column heading. The template forms the plural by adding an
   * "s".
   */
  protected readonly words = inject(TranslationService);

  /**
   * The service turns an answer that isn't an array into an empty one, so the table can loop over
   * the rows without a check.
   */
  readonly log = new LoadedList(() => this.#service.getImportLog());

  constructor() {
    // This is the only place here that loads the log. Saving credentials or importing a workbook
    // in the sections above doesn't trigger it.
    this.log.load();
  }
}
