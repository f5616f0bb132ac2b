import {
  booleanAttribute,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { MatInputModule } from '@angular/material/input';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { LabelValueType } from '../labels/label.model';
import { injectDialogIfAny } from '../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { insertAtCaret } from '../shared/fields/caret';
import { buttonParts } from '../shared/page/button-parts';
import { ContentService } from './content.service';
import { filterList, hostGroups } from './placeholder-list';
import type { OptionBlockChoice, PlaceholderGroup } from './placeholder.model';
import { quickAnswerLinks, rateMark, rateToken, reportToken } from './tokens';

const reportSettingsDialog = lazyDialog(() => import('../reports/settings/report-settings.dialog'));
const quickAnswerDialog = lazyDialog(() => import('./quick-answer.dialog'));
const documentInputDialog = lazyDialog(() => import('./document-input.dialog'));
const rateOptionsDialog = lazyDialog(() => import('../invoices/rate-options.dialog'));
const labelDetailsDialog = lazyDialog(() => import('./label-details.dialog'));
const optionBlockDialog = lazyDialog(() => import('./option-block.dialog'));

/**
 * The field into which placeholders are inserted. `app-text-field` and `app-rich-text` insert text at their cursor themselves.
 */
export type InsertTarget = HTMLInputElement | HTMLTextAreaElement | { insertContent(text: string): void };

/**
 * The change of an option block. The parent replaces `blockUpdationData.replaceBlock` in its text by `placeholderFinal`. An
 * empty text removes the block.
 */
export type OptionBlockUpdate = OptionBlockChoice & { placeholderFinal: string };

const documentGroup: PlaceholderGroup = {
  title: 'Document',
  values: [{ title: 'Document Input', value: 'documentInput' }],
};

/** Searches for a placeholder or a condition, asks for its details, and inserts it at the cursor of the parent's field. */
@Component({
  selector: 'app-placeholder-insert',
  imports: [buttonParts, MatAutocompleteModule, MatInputModule, MatSlideToggle],
  templateUrl: './placeholder-insert.component.html',
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.5rem;
    }
    mat-form-field {
      flex: 0 1 24rem;
      min-width: 0;
    }
    .ready {
      --mat-icon-button-icon-color: var(--mat-sys-on-primary);

      background: var(--mat-sys-primary);
    }
  `,
})
export class PlaceholderInsertComponent {
  readonly #dialog = injectDialogIfAny<void, string>();
  readonly #dialogs = injectDialogs();
  readonly content = inject(ContentService);
  readonly #metadata = signal(this.content.content.value);
  /**
   * Whether a key was pressed since the field got the focus. From then on, the list changes only when the user types on.
   * Otherwise, the Enter key could take another entry than the one that was highlighted.
   */
  protected isChoosing = false;

  /** The target field. Without one, the surrounding dialog closes and returns the placeholder. */
  readonly insertInto = input<InsertTarget>();
  /** Limits the entries to this type of message. */
  readonly module = input<number | null>();
  /** Limits the entries to labels of this type. */
  readonly valueType = input<number | null>();
  /** Additional groups of the parent. */
  readonly custom = input<PlaceholderGroup[]>([]);
  readonly documentInputs = input(false, { transform: booleanAttribute });
  /** The groups whose entries are hidden. For "Option Fields", the option block is offered instead. */
  readonly partiallyHiddenPlaceholders = input<string[]>([]);
  readonly completelyHiddenPlaceholders = input<string[]>([]);
  /** The parent's text. It may already contain an option block. */
  readonly templateText = input<string | null>('');
  readonly type = model<'Placeholder' | 'Condition'>('Placeholder');
  readonly templateOptionBlockUpdation = output<OptionBlockUpdate>();

  protected readonly box = viewChild.required<ElementRef<HTMLInputElement>>('box');
  /**
   * Whether the list has been opened. Its many entries are rendered only then, because a form can contain several of these
   * components.
   */
  protected readonly wasOpened = signal(false);
  protected readonly chosen = signal<PlaceholderGroup | undefined>(undefined);
  protected readonly titleOf = (entry: PlaceholderGroup | null) => entry?.title ?? '';
  readonly #typed = signal('');

  readonly options = computed(() => {
    const { placeholders = [], conditions = [] } = this.#metadata();
    if (this.type() === 'Condition') return conditions;
    const groups = [...placeholders, ...this.custom()];
    return this.content.sortPlaceholders(
      hostGroups(groups, this.partiallyHiddenPlaceholders(), this.completelyHiddenPlaceholders()),
    );
  });
  protected readonly filtered = computed(() => {
    const narrowing = { search: this.#typed(), module: this.module(), valueType: this.valueType() };
    const found = filterList(this.options(), narrowing);
    const isSought = filterList([documentGroup], { search: this.#typed() }).length > 0;
    if (!this.documentInputs() || !(found.length || isSought)) return found;
    // The Enter key chooses the first entry, so the best match must come first.
    return isSought ? [documentGroup, ...found] : [...found, documentGroup];
  });

  constructor() {
    this.content.getAll();
    this.content.content.pipe(takeUntilDestroyed()).subscribe((newest) => {
      if (!this.isChoosing || !this.filtered().length) this.#metadata.set(newest);
    });
  }

  toggleType({ checked }: { checked: boolean }): void {
    this.type.set(checked ? 'Condition' : 'Placeholder');
    this.clearSelection();
  }

  clearSelection(): void {
    this.box().nativeElement.value = '';
    this.search('');
  }

  async insertSelection(): Promise<void> {
    const entry = this.chosen();
    // Without a choice, the list opens instead.
    if (!entry) return this.box().nativeElement.focus();
    const text = await this.#textOf(entry);
    if (text) this.insert(text);
  }

  insert(text: string): void {
    const target = this.insertInto();
    this.clearSelection();
    if (!target) this.#dialog?.close(text);
    else if ('insertContent' in target) target.insertContent(text);
    else insertAtCaret(target, text);
  }

  protected open(): void {
    this.isChoosing = false;
    this.#metadata.set(this.content.content.value);
    this.wasOpened.set(true);
    this.content.getAll();
  }

  protected search(text: string): void {
    this.#metadata.set(this.content.content.value);
    this.chosen.set(undefined);
    this.#typed.set(text);
  }

  /** Handles the Enter key: the first press chooses an entry, the second inserts it. It never submits the surrounding form. */
  protected enter(event: Event): void {
    if (!event.defaultPrevented) void this.insertSelection();
    event.preventDefault();
  }

  /** The text to insert. Undefined if the user cancels the dialog for its details. */
  async #textOf(entry: PlaceholderGroup): Promise<string | undefined> {
    const { value, title, tagValueTypeId } = entry;
    const { open } = this.#dialogs;
    if (value === undefined) return undefined;
    if (typeof value === 'object' && 'reportId' in value) {
      const { reportId, parameters = [] } = value;
      const isSaved =
        !parameters.length || (await open(reportSettingsDialog, { ...value, parameters, origin: 'message' }));
      return isSaved && reportToken(reportId, parameters);
    }
    if (typeof value === 'object') {
      const choice = await open(quickAnswerDialog, value);
      return choice && quickAnswerLinks(choice).join('');
    }
    if (value === 'documentInput') return open(documentInputDialog);
    if (value.includes(rateMark)) {
      const choice = await open(rateOptionsDialog);
      return choice && rateToken(value, choice);
    }
    if (tagValueTypeId === LabelValueType.contact || tagValueTypeId === LabelValueType.company)
      return open(labelDetailsDialog, { title, value, tagValueTypeId, placeholderType: this.type() });
    return value.includes('includeOptions') ? this.#optionBlock() : value;
  }

  /**
   * Opens the dialog for the option block. A new block is inserted like other placeholders. An existing one is replaced by the
   * parent.
   */
  async #optionBlock(): Promise<string | undefined> {
    const templateText = this.templateText() ?? '';
    const choice = await this.#dialogs.open(optionBlockDialog, { templateText });
    if (!choice) return undefined;
    const placeholderFinal = choice.selectedPlaceholders.length ? this.content.getDealText(choice) : '';
    if (!choice.blockUpdationData?.blockType) return placeholderFinal;
    this.templateOptionBlockUpdation.emit({ ...choice, placeholderFinal });
    this.clearSelection();
    return undefined;
  }
}
