import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { type IsActiveMatchOptions, RouterLink, RouterLinkActive } from '@angular/router';

import { CountComponent } from './count.component';
import type { NavigationEntry, NavigationSection } from './navigation';

const match = (paths: 'exact' | 'subset'): IsActiveMatchOptions => ({
  paths,
  queryParams: 'ignored',
  matrixParams: 'ignored',
  fragment: 'ignored',
});

/** The drawer: one line an entry, with what waits there and, under the pointer, what can be added. */
@Component({
  selector: 'app-side-navigation',
  imports: [CountComponent, MatIcon, RouterLink, RouterLinkActive],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './side-navigation.component.html',
  styleUrl: './side-navigation.component.scss',
})
export class SideNavigationComponent {
  /** Nothing until everything that decides about the entries has arrived, so that none of them moves later. */
  readonly sections = input.required<NavigationSection[] | undefined>();
  readonly closing = output();

  readonly exactly = match('exact');
  readonly within = match('subset');

  chosen({ closesDrawer }: NavigationEntry): void {
    if (closesDrawer) this.closing.emit();
  }
}
