import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatSelectModule } from '@angular/material/select';
import { MatSortModule } from '@angular/material/sort';
import { RouterLink } from '@angular/router';

import { readStored, store } from '../core/preferences';
import { EmptyStateComponent } from '../shared/page/empty-state.component';
import { failureText } from '../core/notices/failure-text';
import { ListEndComponent } from '../shared/lists/list-end.component';
import { PageComponent } from '../shared/page/page.component';
import { SearchFieldComponent } from '../shared/lists/search-field.component';
import { TableOrder } from '../shared/lists/table-order';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';

/** "all", or the `active` of the companies to list. */
type CompanyStatus = 'all' | '1' | '0';

interface StoredFilter {
  filterVal: CompanyStatus;
  companySearch: string;
}

const filterKey = 'companyFilterOptions';
const rowsAtOnce = 100;

/** The customer's companies. */
@Component({
  selector: 'app-company-list',
  imports: [
    EmptyStateComponent,
    FormsModule,
    ListEndComponent,
    MatButton,
    MatFormFieldModule,
    MatIcon,
    MatSelectModule,
    MatSortModule,
    PageComponent,
    RouterLink,
    SearchFieldComponent,
  ],
  providers: [CompanyService],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './company-list.page.html',
})
export class CompanyListComponent {
  readonly service = inject(CompanyService);
  readonly #companies = toSignal(this.service.companies, { requireSync: true });
  readonly order = new TableOrder();

  readonly selected = signal<CompanyStatus>('1');
  readonly companySearch = signal('');

  readonly found = computed(() => {
    const part = this.companySearch().trim().toLowerCase();
    const status = this.selected();
    return this.#companies().filter(
      ({ companyname, active }) =>
        companyname.toLowerCase().includes(part) &&
        (status === 'all' || (active !== null && Number(active) === Number(status))),
    );
  });
  readonly sorted = computed(() =>
    this.order.of(this.found(), (company, column) => company[column as keyof CompanyRecord] as string),
  );
  readonly drawn = linkedSignal({ source: this.sorted, computation: () => rowsAtOnce });
  readonly shown = computed(() => this.sorted().slice(0, this.drawn()));
  readonly failure = computed(() => (this.service.errorMessage ? failureText(this.service.errorMessage) : ''));

  constructor() {
    void readStored<StoredFilter>(filterKey).then((stored) => {
      if (!stored) return;
      this.selected.set(stored.filterVal);
      this.companySearch.set(stored.companySearch);
    });
  }

  filterCompanies(changed: Partial<StoredFilter>): void {
    const filter = { filterVal: this.selected(), companySearch: this.companySearch(), ...changed };
    this.selected.set(filter.filterVal);
    this.companySearch.set(filter.companySearch);
    void store(filterKey, filter);
  }

  drawMore(): void {
    this.drawn.update((count) => count + rowsAtOnce);
  }
}
