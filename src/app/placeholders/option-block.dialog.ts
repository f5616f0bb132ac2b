/*
 * Lets the user compose an option block and returns its mode, its ordered fields and, when
 * editing, the data of the existing block. Picked fields wait in `picked` until they are appended
 * to `entries`, the list that is returned. If the given text already holds a block, the server
 * reads it and the answer fills the same signals. The dialog doesn't change the text itself; that
 * is up to the opener.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { NoticeService } from '../core/notices/notice.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import { selectParts } from '../shared/fields/select-parts';
import { listParts } from '../shared/lists/list-parts';
import { orderParts } from '../shared/lists/orderable';
import { EmptyStateComponent } from '../shared/page/empty-state.component';
import { ContentService } from './content.service';
import { blockGroups } from './placeholder-list';
import type { OptionBlockChoice, OptionBlockMetadata, PlaceholderGroup } from './placeholder.model';

/**
 * Compares by content, because a field read from an existing block is a different object than the
 * same field in the list.
 */
const isSame = (a: PlaceholderGroup, b: PlaceholderGroup) => a.title === b.title && a.value === b.value;

/**
 * Chooses the fields that a text shows for each option (room on offer), their order, and whether they form lines or a table. If
 * the text already contains such a block, that block is edited.
 */
@Component({
  selector: 'app-options-placeholder-creator',
  imports: [DialogComponent, EmptyStateComponent, listParts, MatSlideToggle, orderParts, selectParts],
  templateUrl: './option-block.dialog.html',
  styles: `
    code {
      display: block;
      color: var(--mat-sys-on-surface-variant);
      font-size: 0.75rem;
      overflow-wrap: anywhere;
    }
  `,
})
export class OptionsPlaceholderCreatorComponent {
  readonly dialog = injectDialog<{ templateText: string }, OptionBlockChoice>();
  readonly #notices = inject(NoticeService);
  readonly content = inject(ContentService);
  /**
   * `requireSync` holds because `content` is a BehaviorSubject, which emits its current value on
   * subscription. So the signal has no undefined state.
   */
  readonly #metadata = toSignal(this.content.content, { requireSync: true });

  protected readonly groups = computed(() =>
    this.content.sortPlaceholders(blockGroups(this.#metadata().placeholders ?? [])),
  );
  /** Whether the fields are shown as a table. Otherwise as lines. */
  readonly mode = signal(false);
  protected readonly picked = signal<PlaceholderGroup[]>([]);
  protected readonly entries = signal<PlaceholderGroup[]>([]);
  /**
   * Stays undefined for a new block. The opener uses its `blockType` to decide between inserting a
   * block and replacing one.
   */
  blockUpdationData: OptionBlockMetadata | undefined;

  constructor() {
    const { templateText } = this.dialog.data;
    // Without a block in the text no request is sent, and the dialog starts with no fields and in
    // line mode.
    if (!this.content.checkIfTemplateContainsOptionBlock(templateText)) return;
    this.content
      .getOptionBlockMetaData(templateText)
      .pipe(takeUntilDestroyed())
      .subscribe({
        next: (block) => this.pushPlaceholdersFromTemplate(block),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  pushPlaceholdersFromTemplate(block: OptionBlockMetadata): void {
    // An answer without a type means that there is no block to edit, so the dialog goes on as for
    // a new one.
    if (!block.blockType) return;
    this.blockUpdationData = block;
    this.mode.set(block.blockType === 'table');
    // The answer replaces the whole list, including fields that were picked or added while the
    // request was running.
    this.picked.set([]);
    this.entries.set(block.blockData ?? []);
  }

  selectedPlaceholdersChanged(): void {
    // Skips fields that are already in the list and keeps the existing order: entries A, B with
    // picks B, C become A, B, C.
    const added = this.picked().filter((entry) => !this.entries().some((held) => isSame(held, entry)));
    this.entries.update((entries) => [...entries, ...added]);
    this.picked.set([]);
  }

  removePlaceholder(entry: PlaceholderGroup): void {
    // Compares by identity, so the caller must pass the object from `entries`, not an equal copy.
    this.entries.update((entries) => entries.filter((held) => held !== entry));
  }

  submitClick(): void {
    // Takes over fields that are picked but not yet added, so they aren't lost on submitting.
    this.selectedPlaceholdersChanged();
    const { blockUpdationData } = this;
    this.dialog.close({ mode: this.mode(), selectedPlaceholders: this.entries(), blockUpdationData });
  }
}
