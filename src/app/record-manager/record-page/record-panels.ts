import {
  type ComponentRef,
  DestroyRef,
  inject,
  Injectable,
  Injector,
  signal,
  type Type,
  untracked,
  ViewContainerRef,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { OpenRecordService } from '../../records/open-record.service';
import type { Mark } from '../list/rows/record-marks';

/**
 * Creates the panels of the open record. A panel is created when it is first shown, and lives until the record is closed. So it
 * keeps unsaved input when it is collapsed or moved to another block.
 */
@Injectable()
export class RecordPanels {
  /** The panels are created outside the page's template, so they get this injector to reach the page's services. */
  readonly #injector = inject(Injector);
  readonly #view = inject(ViewContainerRef);
  readonly #made = new Map<Type<unknown>, ComponentRef<unknown>>();
  /** The kind of entry that the journey should scroll to next. */
  readonly sought = signal<Mark['isAbout']>(undefined);

  constructor() {
    inject(OpenRecordService)
      .activeRecordChange.pipe(takeUntilDestroyed(inject(DestroyRef)))
      .subscribe(() => {
        this.#view.clear();
        this.#made.clear();
      });
  }

  /** The element of a panel, which is created on first use. When a block inserts it, it disappears from its former block. */
  element(panel: Type<unknown>): HTMLElement {
    const made =
      this.#made.get(panel) ?? untracked(() => this.#view.createComponent(panel, { injector: this.#injector }));
    this.#made.set(panel, made);
    return made.location.nativeElement as HTMLElement;
  }
}
