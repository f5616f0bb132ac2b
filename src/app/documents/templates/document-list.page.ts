/*
 * Shows the customer's templates, filtered and sorted by the user's choices. The status is passed
 * to the service, which fills the shared `templates` list, while sorting and searching work on the
 * rows already loaded. The choices live in the `ListView`, whose filter signals drive both.
 */
import { Component, computed, effect, inject, type Signal } from '@angular/core';

import { withRows } from '../../core/requests/loaded-list';
import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import type { CustomerDocument } from '../document.model';
import { DocumentsService } from '../documents.service';

type Order = (a: CustomerDocument, b: CustomerDocument) => number;

/**
 * Punctuation doesn't count, so "(Draft) Consent" is sorted under D.
 */
const names = new Intl.Collator(undefined, { ignorePunctuation: true });
const byName: Order = (a, b) => names.compare(a.documentName, b.documentName);
const byDate: Order = (a, b) => Date.parse(a.modifiedDated ?? '0') - Date.parse(b.modifiedDated ?? '0');
const sorts: [value: string, caption: string, order: Order][] = [
  ['LastModifiedASC', 'Last Modified (ascending)', byDate],
  ['LastModifiedDESC', 'Last Modified (descending)', (a, b) => byDate(b, a)],
  ['AlphabeticallyAZ', 'Alphabetically (a --> z)', byName],
  ['AlphabeticallyZA', 'Alphabetically (z --> a)', (a, b) => byName(b, a)],
];
/**
 * The third entry is what the service receives; `null` stands for no restriction.
 */
const statuses: [value: string, caption: string, docStatus: boolean | null][] = [
  ['all', 'All', null],
  ['active', 'Active', true],
  ['inactive', 'In-active', false],
];
/**
 * The first two values must occur in `statuses` and `sorts`, where they are looked up.
 */
const filter = { filterVal: 'all', sortDocument: 'AlphabeticallyAZ', searchDocument: '' };

/** The list of the customer's document templates. */
@Component({
  selector: 'app-document-list',
  imports: [listParts],
  templateUrl: './document-list.page.html',
  styles: `
    .sort {
      flex-basis: 15rem;
    }
    @media (width > 48.125em) {
      .id {
        width: 4rem;
      }
    }
  `,
})
export class DocumentListComponent {
  readonly #documents = inject(DocumentsService);

  protected readonly sorts = sorts;
  protected readonly statuses = statuses;
  /**
   * This signal and `list` refer to each other. It works because a computed signal runs only when
   * it is read, and the explicit type keeps TypeScript from inferring in a circle.
   */
  readonly #sorted: Signal<CustomerDocument[]> = computed(() => {
    const chosen = this.list.filter.sortDocument();
    // `toSorted` returns a copy, so the service's rows keep their order. An unknown choice is
    // sorted by name.
    return this.#documents.templates.rows().toSorted(sorts.find(([value]) => value === chosen)?.[2] ?? byName);
  });
  readonly list = new ListView(withRows(this.#documents.templates, this.#sorted), {
    storedAs: 'documentFilterOptions',
    filter,
    fits: ({ documentName }, { searchDocument }) => contains(searchDocument, documentName),
  });
  protected readonly docStatus = computed(
    () => statuses.find(([value]) => value === this.list.filter.filterVal())?.[2] ?? null,
  );

  constructor() {
    // Runs at the start and again whenever another status is chosen.
    effect(() => this.#documents.getDocuments(this.docStatus()));
  }
}
