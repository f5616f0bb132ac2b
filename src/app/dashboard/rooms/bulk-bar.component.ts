/*
 * Offers actions for the ticked units: clear the selection, create a task for them, or start a
 * quote. The task goes through the shared data service to another page. The quote is a chain of
 * dialogs: a question whether to search for a lead, possibly a form for a new lead, then the quote
 * itself. After a dialog closes, the code checks that the user is still here before it goes on.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';

import { DataShareService } from '../../core/data-share.service';
import { LoginService } from '../../core/session/login.service';
import type { NewStayResult } from '../../records/new-record/new-record.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import type { Lead } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { DashboardLinks } from '../timeline/links';

/**
 * The `import()` stands inside a function, so the code of the dialog is loaded when it is needed,
 * not together with this bar.
 */
const sendQuoteDialog = lazyDialog(() => import('../quote/send-quote.dialog'));
const newRecordDialog = lazyDialog(() => import('../../records/new-record/new-record.component'));

/** The actions for the selected units. */
@Component({
  selector: 'app-bulk-bar',
  imports: [buttonParts],
  template: `
    <button matIconButton title="Select none" aria-label="Select none" (click)="dashboard.ticks.clear()">
      <mat-icon svgIcon="close" />
    </button>
    <b role="status">{{ dashboard.ticks.rows().length }} selected</b>
    @if (links.addsRoomTasks) {
      <button matButton (click)="bulkTasks()"><mat-icon svgIcon="assignment" />Task</button>
    }
    <button matButton="filled" (click)="sendQuote()"><mat-icon svgIcon="format_quote" />Quote</button>
  `,
  styles: `
    :host {
      position: sticky;
      bottom: 0.5rem;
      display: flex;
      align-items: center;
      gap: 0.25rem;
      margin-top: 0.5rem;
      padding: 0.375rem 0.5rem;
      border-radius: 0.75rem;
      color: var(--mat-sys-on-secondary-container);
      background: var(--mat-sys-secondary-container);
      white-space: nowrap;
    }
    b {
      margin-right: 0.5rem;
      font-weight: 600;
    }
  `,
})
export class BulkBarComponent {
  readonly #dialogs = injectDialogs();
  readonly #router = inject(Router);
  readonly #share = inject(DataShareService);
  protected readonly dashboard = inject(DashboardService);
  protected readonly links = inject(DashboardLinks);
  protected readonly login = inject(LoginService);

  protected bulkTasks(): void {
    // Set before the navigation, so that the data is in place when the task page starts.
    this.#share.data = { exLink: { type: 'bulk-link-room', list: this.dashboard.checkedRows() } };
    void this.#router.navigateByUrl('/main/task/new');
  }

  protected async sendQuote(): Promise<void> {
    // Read before the first dialog, so the quote covers the units that were ticked at the click.
    const list = this.dashboard.checkedRows();
    const searches = await this.#dialogs.confirm({
      title: 'Confirmation',
      message: 'You want to search for an existing lead?',
    });
    // The question also ends without a yes when the user leaves the page. Without this check, that
    // would count as a no and open the form for a new lead.
    if (!this.#isOnPage()) return;
    const guest = searches ? undefined : await this.#newLead();
    // A missing lead has two meanings. After a yes, the quote dialog opens without one and lets
    // the user search. After a no, it means that no lead was created, so the quote ends here.
    if (!searches && !guest) return;
    await this.#dialogs.open(sendQuoteDialog, { list, guest });
    // Loads the dashboard again so that it can show the new options, but not after the user has
    // gone elsewhere.
    if (this.#isOnPage()) this.dashboard.reload();
  }

  async #newLead(): Promise<Lead | undefined> {
    const asLead = { isDialog: true, isChild: true, isContactForm: false, isNewLead: true };
    const created = await this.#dialogs.open(newRecordDialog, asLead);
    // The result is undefined if the form closes without creating a stay, and `sendQuote` then
    // stops.
    return (created as NewStayResult | undefined)?.res as Lead | undefined;
  }

  /** Whether the user is still on this page. Dialogs also close when the user signs out or presses the browser's "Back". */
  #isOnPage(): boolean {
    return Boolean(this.login.user.userId) && this.#router.url.startsWith('/main/dashboard');
  }
}
