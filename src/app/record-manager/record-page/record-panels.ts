import {
  type ComponentRef,
  DestroyRef,
  inject,
  Injectable,
  type Type,
  untracked,
  ViewContainerRef,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { OpenRecordService } from '../../records/open-record.service';

/**
 * The panels of the open record. Each is made when it is first shown and lives until the record is left: closed, or moved
 * to another block, it keeps what somebody has typed.
 */
@Injectable()
export class RecordPanels {
  readonly #view = inject(ViewContainerRef);
  readonly #made = new Map<Type<unknown>, ComponentRef<unknown>>();

  constructor() {
    inject(OpenRecordService)
      .activeRecordChange.pipe(takeUntilDestroyed(inject(DestroyRef)))
      .subscribe(() => {
        this.#view.clear();
        this.#made.clear();
      });
  }

  /** What the block that shows the panel puts into its place, and so takes from the block that had it before. */
  element(panel: Type<unknown>): HTMLElement {
    const made = this.#made.get(panel) ?? untracked(() => this.#view.createComponent(panel));
    this.#made.set(panel, made);
    return made.location.nativeElement as HTMLElement;
  }
}
