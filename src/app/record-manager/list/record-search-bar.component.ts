import { CdkTrapFocus } from '@angular/cdk/a11y';
import { NgTemplateOutlet } from '@angular/common';
import { type ConnectedPosition, OverlayModule } from '@angular/cdk/overlay';
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { Router } from '@angular/router';
import { debounceTime, merge } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import { TranslationService } from '../../core/translation.service';
import type { ContactQuickFilter, RecordQuickFilter } from '../../records/record-filters.model';
import { RecordsService } from '../../records/records.service';
import {
  contactQuickFilter,
  noContactSearch,
  noSearch,
  recordQuickFilter,
  storeContactQuickFilter,
  storeRecordQuickFilter,
} from '../../records/stored-filters';
import { injectNarrowScreen } from '../../shared/narrow-screen';
import { ListOptionsComponent } from './list-options.component';
import { ListOrderComponent, type OrderChoice } from './list-order.component';
import { SearchFieldComponent } from './search-field.component';

/** A text is searched for when the typing has paused. */
const typingPause = 500;

const isSame = <T extends object>(one: T, other: T) => JSON.stringify(one) === JSON.stringify(other);

/** Search and order of the list in use. What is chosen here is kept on this device and applies to the list at once. */
@Component({
  selector: 'app-record-search-bar',
  imports: [
    CdkTrapFocus,
    ListOptionsComponent,
    ListOrderComponent,
    MatIcon,
    MatIconButton,
    NgTemplateOutlet,
    OverlayModule,
    SearchFieldComponent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './record-search-bar.component.html',
  styleUrl: './record-search-bar.component.scss',
})
export class RecordSearchBarComponent {
  readonly #login = inject(LoginService);
  readonly #router = inject(Router);
  readonly #forms = inject(NonNullableFormBuilder);
  readonly records = inject(RecordsService);
  readonly config = inject(ConfigService);
  readonly translate = inject(TranslationService);

  /** Away from a list, its own switches have no use. */
  readonly hideListOptions = input(false);
  readonly narrow = injectNarrowScreen();
  readonly optionsOpen = signal(false);
  readonly below: ConnectedPosition[] = [{ originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top' }];
  readonly byName: OrderChoice[] = [
    { value: 'lastName', name: 'Last Name' },
    { value: 'firstName', name: 'First Name' },
  ];
  readonly byStay = computed((): OrderChoice[] => {
    const { items } = this.translate;
    return [
      ...this.byName,
      { value: 'arrival', name: items['arrivedAlt'] || 'Arrived On' },
      { value: 'departure', name: items['departedAlt'] || 'Departed On' },
      { value: 'locationNumber', name: items['roomAlt'] || 'Room Number' },
    ];
  });
  readonly quickFilter = this.#forms.group<RecordQuickFilter>(noSearch);
  readonly quickContactFilter = this.#forms.group<ContactQuickFilter>(noContactSearch);

  /** What the lists go by at present. */
  readonly #applied = signal(noSearch);
  readonly #contactApplied = signal(noContactSearch);
  readonly searching = computed(() => {
    const { nameSearch, confirmationNum } = this.#applied();
    return Boolean(this.records.contacts ? this.#contactApplied().contactName : nameSearch || confirmationNum);
  });

  constructor() {
    const { nameSearch, confirmationNum, orderBy, orderType } = this.quickFilter.controls;
    const texts = merge(nameSearch.valueChanges, confirmationNum.valueChanges).pipe(debounceTime(typingPause));
    merge(texts, orderBy.valueChanges, orderType.valueChanges)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.saveFilter());
    const contacts = this.quickContactFilter.controls;
    const contactText = contacts.contactName.valueChanges.pipe(debounceTime(typingPause));
    merge(contactText, contacts.orderBy.valueChanges, contacts.orderType.valueChanges)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.saveContactFilter());
    void this.#readStored();
  }

  async saveFilter(): Promise<void> {
    const filter = this.quickFilter.getRawValue();
    if (isSame(filter, this.#applied())) return;
    this.#applied.set(filter);
    await storeRecordQuickFilter(filter);
    const view = this.records.activeRecordViewId ?? this.#login.user.defaultcustomerrecordviewId;
    if (this.#isOpen(view ? `/main/records/${view}/list` : '/main/records/list')) {
      this.records.getRecords({ ...filter, customerrecordviewId: view });
    }
  }

  async saveContactFilter(): Promise<void> {
    const filter = this.quickContactFilter.getRawValue();
    if (isSame(filter, this.#contactApplied())) return;
    this.#contactApplied.set(filter);
    await storeContactQuickFilter(filter);
    if (this.#isOpen('/main/records/contacts')) this.records.getRecords(filter);
  }

  /** Shows the whole list again. */
  clear(): void {
    this.quickFilter.patchValue({ nameSearch: '', confirmationNum: '' });
    this.quickContactFilter.patchValue({ contactName: '' });
    void (this.records.contacts ? this.saveContactFilter() : this.saveFilter());
  }

  /** Whether this list is on screen; else it is opened, and loads itself with what is stored. */
  #isOpen(list: string): boolean {
    const open = this.#router.url.split(/[?;#]/)[0] === list;
    if (!open) void this.#router.navigateByUrl(list, { replaceUrl: true });
    return open;
  }

  async #readStored(): Promise<void> {
    this.quickFilter.patchValue(await recordQuickFilter(), { emitEvent: false });
    this.quickContactFilter.patchValue(await contactQuickFilter(), { emitEvent: false });
    this.#applied.set(this.quickFilter.getRawValue());
    this.#contactApplied.set(this.quickContactFilter.getRawValue());
  }
}
