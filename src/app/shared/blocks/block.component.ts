import { Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { MarkComponent } from '../page/mark.component';

export type BlockMove = 'up' | 'down' | 'primary';

const moves = [
  { to: 'up', text: 'Move Up', icon: 'keyboard_arrow_up' },
  { to: 'down', text: 'Move Down', icon: 'keyboard_arrow_down' },
  { to: 'primary', text: 'Primary View', icon: 'fullscreen' },
] as const;

/**
 * A panel with a title bar. The bar opens, closes and moves it. The page stores the arrangement and uses `_columns.scss` for
 * its two columns. The styles of the content can depend on the panel's width: `@container panel (width < 30rem)`.
 */
@Component({
  selector: 'app-block',
  imports: [MarkComponent, MatIcon],
  templateUrl: './block.component.html',
  styleUrl: './block.component.scss',
  host: { '[class.open]': 'open()', '[class.primary]': 'primary()' },
})
export class BlockComponent {
  readonly heading = input.required<string>();
  readonly icon = input.required<string>();
  readonly open = input(false);
  /** Whether the panel fills the main column, where it has no title bar. */
  readonly primary = input(false);
  readonly alert = input(false);
  readonly canMoveUp = input(true);
  readonly canMoveDown = input(true);
  /** Whether the guided tour is showing this panel's buttons. */
  readonly tourActive = input(false);

  readonly toggled = output();
  readonly moved = output<BlockMove>();

  readonly moves = moves;

  canMove(to: BlockMove): boolean {
    return { up: this.canMoveUp(), down: this.canMoveDown(), primary: true }[to];
  }
}
