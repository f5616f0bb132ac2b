/*
 * Shows the saved views in a popover and passes each action on to the service it has received as
 * dialog data. The service holds the selection; the field only mirrors it and reports a choice
 * back. Actions on a view are offered while one is selected, and disabled if it belongs to someone
 * else. Each of them closes the menu first, so results and failures appear as notices or in a
 * further dialog.
 */
import { Component, computed, effect, inject } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { PopoverComponent } from '../../shared/dialogs/popover.component';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { optional } from '../../shared/forms/controls';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { buttonParts } from '../../shared/page/button-parts';
import type { DashboardPreset } from '../dashboard.model';
import type { SavedViews } from './saved-views';

/**
 * The code of this dialog is only fetched when it is needed, not together with the menu.
 */
const viewNameDialog = lazyDialog(() => import('./view-name.dialog'));

/** The menu of saved views. Users can choose, save, change and delete views. */
@Component({
  selector: 'app-views-menu',
  imports: [buttonParts, LoadFailureComponent, PopoverComponent, SelectFieldComponent],
  template: `
    <app-popover heading="Views">
      <app-load-failure what="views" [lists]="[views.availablePresets]" />
      @if (choices().length) {
        <app-select-field
          label="Selected View"
          [hint]="views.isOthers() ? 'Only its owner can change this view' : ''"
          [control]="selectedPreset"
          [options]="choices()"
          (chosen)="views.loadSelectedPreset(selectedPreset.value!)"
        />
      }
      @if (views.selected(); as view) {
        <button matButton [disabled]="views.isOthers()" (click)="update(view)">
          <mat-icon svgIcon="save" />Update Current View
        </button>
        <button matButton [disabled]="views.isOthers()" (click)="saveDashboardName(view)">
          <mat-icon svgIcon="edit" />Edit View Options
        </button>
        <button matButton class="warn" [disabled]="views.isOthers()" (click)="delete(view)">
          <mat-icon svgIcon="delete" />Delete View
        </button>
      }
      <button matButton (click)="saveDashboardName()"><mat-icon svgIcon="add" />Save As New View</button>
    </app-popover>
  `,
  styles: `
    app-popover {
      grid-template-columns: minmax(0, 1fr);
      width: 18rem;
    }
    app-select-field {
      margin: 0.5rem 0.25rem;
    }
    app-popover > button {
      justify-content: start;
    }
  `,
})
export class ViewsMenuComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog<SavedViews>();

  protected readonly views = this.dialog.data;
  protected readonly selectedPreset = optional<number>();
  /**
   * An empty name would leave a blank line in the list, so a substitute text is shown.
   */
  protected readonly choices = computed(() =>
    this.views.availablePresets
      .rows()
      .map((view) => ({ value: view.lnksavedguestfilterId, text: view.savedguestfiltername || '(no name)' })),
  );

  constructor() {
    // Loading a view can fail and set the selection back, and deleting can clear it. The field
    // follows in both cases; without a selection it needs null, as form controls don't use
    // undefined for empty.
    effect(() => this.selectedPreset.setValue(this.views.selectedId() ?? null));
  }

  /**
   * The view itself serves as the options, so its name and read-only mark stay, while its content
   * is replaced by the present configuration and filter. Nothing is sent until the subscription,
   * because saving is deferred.
   */
  protected update(view: DashboardPreset): void {
    this.dialog.close();
    this.views
      .saveDashboardPreset(view, view.lnksavedguestfilterId)
      .subscribe({ error: (failure: unknown) => this.#notices.failed(failure) });
  }

  protected async delete(view: DashboardPreset): Promise<void> {
    this.dialog.close();
    const message = `Delete the view "${view.savedguestfiltername}"?`;
    // Without a confirmation, nothing happens. Failures of the deletion are reported by the
    // service.
    if (await this.#dialogs.confirm({ message })) this.views.deletePreset(view);
  }

  /**
   * With a view, the dialog changes that view; without one, it creates a new view.
   */
  protected saveDashboardName(view?: DashboardPreset): void {
    this.dialog.close();
    void this.#dialogs.open(viewNameDialog, { views: this.views, view });
  }
}
