import { Component, computed, input, output } from '@angular/core';

import { buttonParts } from '../page/button-parts';

/** A button that shows that a field's value is copied from another account. A click copies it again. */
@Component({
  selector: 'app-sync-mark',
  imports: [buttonParts],
  // A click on the button must not open the select field around it.
  host: { '(click)': '$event.stopPropagation()' },
  template: `
    <button matIconButton type="button" [matTooltip]="tip()" [attr.aria-label]="tip()" (click)="refresh.emit()">
      <mat-icon [svgIcon]="overridden() ? 'sync_disabled' : 'sync'" />
    </button>
  `,
})
export class SyncMarkComponent {
  /** 1 synced, 2 overridden. */
  readonly status = input.required<number>();
  readonly refresh = output();

  readonly overridden = computed(() => this.status() === 2);
  readonly tip = computed(() => (this.overridden() ? 'Sync Overridden' : 'Synced Field'));
}
