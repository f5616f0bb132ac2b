import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { MatSelectModule } from '@angular/material/select';
import { MatSortModule } from '@angular/material/sort';
import { RouterLink } from '@angular/router';

import { LoginService } from '../core/login.service';
import { RecordTypesService } from '../records/record-types.service';
import { TableOrder } from '../shared/lists/table-order';
import type { RelatedContact } from './company.model';

const all = -1;
const inactive = 2;

/** The contacts that belong to a company. */
@Component({
  selector: 'app-related-contacts',
  imports: [
    FormsModule,
    MatExpansionModule,
    MatFormFieldModule,
    MatPaginator,
    MatSelectModule,
    MatSortModule,
    RouterLink,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './related-contacts.component.html',
  styleUrl: './related-contacts.component.scss',
})
export class RelatedContactsComponent {
  readonly types = toSignal(inject(RecordTypesService).contactTypes, { requireSync: true });
  /** The page of a contact needs a right; opened without it, it would end the sign-in. */
  readonly opensContacts = inject(LoginService).may('recordManager');
  readonly order = new TableOrder();

  readonly contacts = input.required<RelatedContact[]>();

  readonly activeStatus = signal(1);
  readonly contactTypes = signal<string[]>([]);

  readonly #found = computed(() => {
    const types = this.contactTypes();
    const status = this.activeStatus();
    return this.contacts().filter(
      (contact) =>
        (status === all || contact.activeStatus === (status === inactive ? 0 : 1)) &&
        (!types.length || contact.contactTypes.split(',').some((type) => types.includes(type))),
    );
  });
  readonly #sorted = computed(() =>
    this.order.of(this.#found(), (contact, column) => contact[column as keyof RelatedContact]),
  );
  readonly count = computed(() => this.#found().length);
  readonly page = linkedSignal<unknown, Pick<PageEvent, 'pageIndex' | 'pageSize'>>({
    source: this.#found,
    computation: (_found, before) => ({ pageIndex: 0, pageSize: before?.value.pageSize ?? 10 }),
  });
  readonly shown = computed(() => {
    const { pageIndex, pageSize } = this.page();
    return this.#sorted().slice(pageIndex * pageSize, (pageIndex + 1) * pageSize);
  });

  // The choice that was made last counts alone, and the other one shows it.

  filterByStatus(status: number): void {
    this.activeStatus.set(status);
    this.contactTypes.set([]);
  }

  filterByType(types: string[]): void {
    this.contactTypes.set(types);
    this.activeStatus.set(all);
  }
}
