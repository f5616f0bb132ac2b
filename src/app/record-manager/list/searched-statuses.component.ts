import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';

import { type RecordView, viewStatuses } from '../../record-views/record-view.model';
import type { RecordFilter } from '../../records/filters/record-filters.model';
import { GuestStatusService } from '../../records/guest-status.service';

/** Offers to search also in the record view's other statuses. If nothing was found, it names the searched statuses. */
@Component({
  selector: 'app-searched-statuses',
  imports: [MatButton],
  template: `
    @if (!hasFound()) {
      <p>Searched: {{ names(searched()) }}</p>
    }
    @if (others().length) {
      <button [matButton]="hasFound() ? 'text' : 'filled'" (click)="widened.emit()">
        Search {{ names(others()) }} too
      </button>
    }
  `,
  styles: `
    p {
      margin: 0 0 0.75rem;
    }
    p + button {
      margin-bottom: 0.75rem;
    }
  `,
})
export class SearchedStatusesComponent {
  readonly #statuses = toSignal(inject(GuestStatusService).customerStatuses, { requireSync: true });

  readonly view = input.required<RecordView>();
  readonly filter = input.required<RecordFilter>();
  readonly hasFound = input(false, { transform: booleanAttribute });
  readonly widened = output();

  readonly searched = computed(() => {
    const { guestStatus } = this.filter();
    return guestStatus?.length ? guestStatus : viewStatuses(this.view()).byDefault;
  });
  readonly others = computed(() => viewStatuses(this.view()).all.filter((id) => !this.searched().includes(id)));

  names(ids: number[]): string {
    const names = this.#statuses().flatMap(({ statusflag, statusFlagDesc }) =>
      ids.includes(Number(statusflag)) ? statusFlagDesc : [],
    );
    return names.join(', ') || '…';
  }
}
