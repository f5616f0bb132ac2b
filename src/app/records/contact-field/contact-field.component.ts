import { ChangeDetectionStrategy, Component, computed, effect, forwardRef, inject, input, linkedSignal, output, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { type ControlValueAccessor, FormControl, NG_VALUE_ACCESSOR, ReactiveFormsModule } from '@angular/forms';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { MatIconButton } from '@angular/material/button';
import { type MatFormFieldAppearance, MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { MatTooltip } from '@angular/material/tooltip';
import { debounceTime, delay, skip } from 'rxjs';

import type { Flag } from '../../labels/label.model';
import { contactName, type ContactOption, hasContactType } from './contact-option.model';
import { ContactOptionsService } from './contact-options.service';

/** What a picker reads of the field that it edits: a label, or a small object of the host's own. */
export interface ContactFieldTag {
  tagName?: string;
  tagId?: number | string;
  readonly?: Flag;
  required?: Flag;
  importantField?: Flag;
  syncstatus?: number;
  contactTypeId?: number | null;
}

/** The choice that empties the field. */
const none = { guestName: '--' };
const offeredAtOnce = 100;

const same = (one: unknown, other: unknown) => String(one) === String(other);

/** Chooses one contact. Its value is the contact's id. */
@Component({
  selector: 'app-contact-field',
  imports: [MatAutocompleteModule, MatFormFieldModule, MatIcon, MatIconButton, MatInput, MatTooltip, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './contact-field.component.html',
  styleUrl: './contact-field.component.scss',
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => ContactFieldComponent), multi: true }],
})
export class ContactFieldComponent implements ControlValueAccessor {
  readonly #contacts = inject(ContactOptionsService);

  readonly tag = input<ContactFieldTag>();
  /** The contact to show, for hosts that don't bind the picker as a form control. */
  readonly selectedGuest = input<{ guestmasterId?: number | null } | null>();
  /** Never offered: the contact of the record that is being edited. */
  readonly CurrentGuestMasterId = input<number | string | null>();
  /** Only contacts whose fields of these names hold something are offered. */
  readonly requiredValues = input<(keyof ContactOption)[]>([]);
  readonly companyFilter = input<number[] | null>();
  readonly appearance = input<MatFormFieldAppearance>('outline');

  readonly contactSelected = output<number | null>();
  readonly contactNameSelected = output<string | null>();
  readonly syncRefresh = output<ContactFieldTag | undefined>();

  readonly none = none;
  readonly name = contactName;
  /** What was typed, or the chosen contact. */
  readonly text = new FormControl<string | ContactOption | null>('');
  readonly readonly = computed(() => Boolean(this.tag()?.readonly));
  readonly changedByUser = signal(false);

  readonly #list = toSignal(this.#contacts.getGuestForContactdd, { requireSync: true });
  readonly #options = computed(() => {
    const own = this.CurrentGuestMasterId();
    return this.#list().filter(
      (contact) => !(own && same(contact.guestmasterId, own)) && this.requiredValues().every((field) => contact[field]),
    );
  });

  readonly #givenId = computed(() => this.selectedGuest()?.guestmasterId);
  /** The shown contact's id: what the host gave last, or what the user has chosen since. */
  readonly #id = linkedSignal(() => this.#givenId() || null);
  readonly chosen = computed(() => this.#options().find(({ guestmasterId }) => same(guestmasterId, this.#id())), {
    equal: (one, other) => one?.guestmasterId === other?.guestmasterId && one?.guestName === other?.guestName,
  });

  readonly #searched = toSignal(this.text.valueChanges.pipe(debounceTime(300)));
  readonly #matching = computed(() => {
    const searched = this.#searched();
    const part = (typeof searched === 'string' ? searched : (searched?.guestName ?? '')).toLowerCase();
    if (!part) return [];
    const type = this.tag()?.contactTypeId;
    const companies = this.companyFilter() ?? [];
    return this.#options().filter(
      (contact) =>
        (!type || hasContactType(contact, type)) &&
        (!companies.length || companies.some((id) => same(id, contact.companyId))) &&
        contact.guestName.toLowerCase().includes(part),
    );
  });
  readonly offered = computed(() => this.#matching().slice(0, offeredAtOnce));
  readonly more = computed(() => this.#matching().length - this.offered().length);

  touched = () => {};
  #changed: (id: number | null) => void = () => {};

  constructor() {
    this.#contacts.getGuestForContactField();
    effect(() => this.text.setValue(this.chosen() ?? ''));
    toObservable(this.companyFilter)
      .pipe(skip(1), delay(0), takeUntilDestroyed())
      .subscribe((companies) => {
        const contact = this.chosen();
        if (companies && contact && !companies.some((id) => same(id, contact.companyId))) this.choose(none);
      });
  }

  readonly shown = (value: string | ContactOption | null): string => (typeof value === 'string' ? value : (value?.guestName ?? ''));

  reach({ email, MobilePhone }: ContactOption): string {
    return [email, MobilePhone].filter(Boolean).join(' - ');
  }

  choose(choice: ContactOption | typeof none): void {
    const contact = 'guestmasterId' in choice ? choice : null;
    this.#id.set(contact?.guestmasterId ?? null);
    this.text.setValue(contact ?? '');
    this.changedByUser.set(true);
    this.contactSelected.emit(contact?.guestmasterId ?? null);
    this.contactNameSelected.emit(contact && contactName(contact));
    this.#changed(contact?.guestmasterId ?? null);
  }

  /** Text without a choice: an emptied field means nobody, anything else gives way to the chosen contact. */
  left(): void {
    this.touched();
    if (typeof this.text.value !== 'string') return;
    if (!this.text.value && this.chosen()) this.choose(none);
    else this.text.setValue(this.chosen() ?? '');
  }

  writeValue(id: number | null): void {
    this.#id.set(id || null);
    this.changedByUser.set(false);
    this.text.setValue(untracked(this.chosen) ?? '');
  }

  registerOnChange(changed: (id: number | null) => void): void {
    this.#changed = changed;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  setDisabledState(disabled: boolean): void {
    if (disabled) this.text.disable();
    else this.text.enable();
  }
}
