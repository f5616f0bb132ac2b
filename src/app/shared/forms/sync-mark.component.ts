import { Component, computed, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';

/** Says that a field's value comes from another account; a click takes it from there again. */
@Component({
  selector: 'app-sync-mark',
  imports: [MatIcon, MatIconButton, MatTooltip],
  // A click must not open the list that the mark stands in.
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
