/*
 * Draws the frame of one group's card and lets the user move the group by a menu. The card works
 * out its own place among the board's cards, derives the four targets from it, and passes both
 * positions to the board, which reorders and saves. While the board is filtered by text, the menu
 * button is hidden.
 */
import { Component, computed, input } from '@angular/core';
import { MatMenuModule } from '@angular/material/menu';

import { buttonParts } from '../../shared/page/button-parts';
import type { LabelCard } from '../label-cards';
import type { LabelBoard } from './label-board';

/** The card of a group, with its name and a menu to move it. The content is the group's labels. */
@Component({
  selector: 'app-label-card',
  imports: [buttonParts, MatMenuModule],
  template: `
    <header>
      <h2>{{ name() }}</h2>
      <span>{{ card().labels.length }}</span>
      @if (!board().fixed()) {
        <button matIconButton [attr.aria-label]="'Move the group ' + name()" [matMenuTriggerFor]="menu">
          <mat-icon svgIcon="more_vert" />
        </button>
      }
    </header>
    <ng-content />
    <mat-menu #menu>
      <ng-template matMenuContent>
        @for (move of moves(); track move.name) {
          <button mat-menu-item [disabled]="move.to === place()" (click)="board().orderGroup(place(), move.to)">
            {{ move.name }}
          </button>
        }
      </ng-template>
    </mat-menu>
  `,
  styles: `
    :host {
      display: block;
      margin-bottom: 0.75rem;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.5rem;
      overflow: clip;
    }
    header {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      min-height: 2.5rem;
      padding-inline: 0.75rem 0.25rem;
      background: var(--mat-sys-surface-container-low);
    }
    h2 {
      min-width: 0;
      margin: 0;
      font: var(--mat-sys-title-small);
      overflow-wrap: anywhere;
    }
    span {
      flex: 1;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class LabelCardComponent {
  readonly board = input.required<LabelBoard>();
  readonly card = input.required<LabelCard>();

  protected readonly name = computed(() => this.card().tagGroupName || 'Without a group');
  /**
   * Finds the card by identity, so `card` must be one of the objects in `board().cards()`. A copy
   * with the same group would give -1, and the targets would be wrong.
   */
  protected readonly place = computed(() => this.board().cards().indexOf(this.card()));
  /**
   * The targets are limited to the present cards. For the first of four cards, the targets are 0,
   * 0, 1 and 3. The template disables an entry whose target is the present place, here "Move to
   * Top" and "Move Up".
   */
  protected readonly moves = computed(() => {
    const last = this.board().cards().length - 1;
    return [
      { name: 'Move to Top', to: 0 },
      { name: 'Move Up', to: Math.max(this.place() - 1, 0) },
      { name: 'Move Down', to: Math.min(this.place() + 1, last) },
      { name: 'Move to Bottom', to: last },
    ];
  });
}
