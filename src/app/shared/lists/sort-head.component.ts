import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Component, computed, inject, input } from '@angular/core';

import { TableComponent } from './table.component';

/** A column heading that sorts the table: `<th sortBy="city">City</th>`. */
@Component({
  selector: 'th[sortBy]',
  host: { '[attr.aria-sort]': 'direction()' },
  template: `<button type="button" class="sorts" [class]="direction()" (click)="sort()"><ng-content /></button>`,
})
export class SortHeadComponent {
  readonly #announcer = inject(LiveAnnouncer);
  readonly #list = inject(TableComponent).list;
  /** The name of a field of the rows, or of an entry in the list's `sortValues`. */
  readonly sortBy = input.required<string>();

  readonly direction = computed(() => {
    const order = this.#list()?.order();
    return order?.column === this.sortBy() ? order.direction : undefined;
  });

  sort(): void {
    this.#list()?.sortBy(this.sortBy());
    void this.#announcer.announce(this.direction() ? `Sorted ${this.direction()}` : 'Sorting cleared');
  }
}
