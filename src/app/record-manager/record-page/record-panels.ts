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
 * The panels of the open record. Each is made when it is first shown and lives until the record is left: closed, or moved
 * to another block, it keeps what somebody has typed.
 */
@Injectable()
export class RecordPanels {
  /** A panel reaches this service too, though it is made beside the page. */
  readonly #injector = inject(Injector);
  readonly #view = inject(ViewContainerRef);
  readonly #made = new Map<Type<unknown>, ComponentRef<unknown>>();
  /** Which entry the journey is to show next. */
  readonly sought = signal<Mark['isAbout']>(undefined);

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
    const made =
      this.#made.get(panel) ?? untracked(() => this.#view.createComponent(panel, { injector: this.#injector }));
    this.#made.set(panel, made);
    return made.location.nativeElement as HTMLElement;
  }
}
