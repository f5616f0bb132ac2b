import { Component, computed, inject } from '@angular/core';

import { LabelAdminService } from '../../labels/label-admin.service';
import { selectParts } from '../../shared/fields/select-parts';
import { listParts } from '../../shared/lists/list-parts';
import { orderParts } from '../../shared/lists/orderable';
import { LabelBoard } from './label-board';
import { LabelCardComponent } from './label-card.component';

/** Shows the labels as small chips, so that many of them can be reordered on one screen. */
@Component({
  selector: 'app-labels-custom-reorder',
  imports: [LabelCardComponent, listParts, orderParts, selectParts],
  templateUrl: './labels-custom-reorder.page.html',
  styles: `
    @use '../chips';

    .chips {
      padding: 0.75rem;
    }
    .order-handle {
      align-items: center;
      gap: 0.25rem;
      padding: 0.3125rem 0.75rem;
      color: inherit;
      opacity: 1;
    }
    .faded {
      opacity: 0.6;
    }
  `,
})
export class LabelsCustomReorderComponent {
  readonly service = inject(LabelAdminService);
  readonly board = new LabelBoard({ reloads: true });

  readonly modules = computed(() => this.service.meta.modules ?? []);
  readonly chosenModules = computed(
    () => this.board.list.filter.modules() ?? this.modules().map((type) => type.moduleId),
  );

  /** Filters by type of record. If all types are chosen, labels without a type are shown too. */
  chooseModules(chosen: number[]): void {
    this.board.list.filter.modules.set(chosen.length === this.modules().length ? null : chosen);
  }
}
