import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  forwardRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { delay, skip } from 'rxjs';

import { LoginService } from '../../core/login.service';
import { type Flag, isSet } from '../../labels/label.model';
import { SyncMarkComponent } from '../../shared/forms/sync-mark.component';
import type { Choice } from '../../shared/forms/choice';
import { ChoiceFieldComponent } from '../../shared/forms/choice-field.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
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

const same = (one: unknown, other: unknown) => String(one) === String(other);

/**
 * Chooses one contact, or enters a new one. The value is the contact's id (null for none): as a form control, or given as
 * `selectedGuest` and told by `contactSelected`.
 */
@Component({
  selector: 'app-contact-field',
  imports: [ChoiceFieldComponent, MatIcon, MatIconButton, MatTooltip, SyncMarkComponent],
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => ContactFieldComponent), multi: true }],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { tabindex: '-1', '[class.important-field]': 'isOn(tag()?.importantField)' },
  template: `
    @let field = tag();
    <app-choice-field
      [label]="field?.tagName ?? ''"
      [commands]="offersNew() ? ['None', 'New Contact'] : ['None']"
      [choices]="choices"
      [chosenText]="chosen()?.guestName ?? ''"
      [required]="!!field?.required"
      [readonly]="isOn(field?.readonly)"
      [disabled]="disabled()"
      [hint]="hint()"
      (chosen)="choose($event)"
      (commanded)="$event === 'None' ? choose(null) : create()"
      (cleared)="choose(null)"
      (left)="touched()"
    >
      <ng-container fieldEnd>
        @if (opensContacts && chosen(); as contact) {
          <a
            matIconButton
            target="_blank"
            matTooltip="View Contact"
            matTooltipPosition="above"
            aria-label="View Contact"
            [href]="'/main/records/contact/' + contact.guestmasterId"
          >
            <mat-icon svgIcon="person" />
          </a>
        }
        @if (field?.syncstatus; as status) {
          <app-sync-mark [status]="status" (refresh)="syncRefresh.emit(field)" />
        }
      </ng-container>
    </app-choice-field>
  `,
})
export class ContactFieldComponent implements ControlValueAccessor {
  readonly #contacts = inject(ContactOptionsService);
  readonly #dialogs = injectDialogs();
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly tag = input<ContactFieldTag>();
  /** The contact to show, for hosts that don't bind the picker as a form control. */
  readonly selectedGuest = input<{ guestmasterId?: number | null } | null>();
  /** Never offered: the contact of the record that is being edited. */
  readonly CurrentGuestMasterId = input<number | string | null>();
  /** Only contacts whose fields of these names hold something are offered. */
  readonly requiredValues = input<(keyof ContactOption)[]>([]);
  readonly companyFilter = input<number[] | null>();
  /** A filter has no use for a contact who isn't there yet. */
  readonly offersNew = input(true);

  readonly contactSelected = output<number | null>();
  readonly contactNameSelected = output<string | null>();
  readonly syncRefresh = output<ContactFieldTag | undefined>();

  /** The page of a contact needs a right; opened without it, it would end the sign-in. */
  readonly opensContacts = inject(LoginService).may('recordManager');
  readonly disabled = signal(false);
  readonly #changedByUser = signal(false);
  readonly hint = computed(() => {
    if (this.companyFilter()?.length) return 'Filtered by company';
    return this.#changedByUser() && this.tag()?.syncstatus === 1 ? 'Overriding synced value' : '';
  });

  readonly #list = toSignal(this.#contacts.getGuestForContactdd, { requireSync: true });
  readonly #options = computed(() => {
    const own = this.CurrentGuestMasterId();
    return this.#list().filter(
      (contact) => !(own && same(contact.guestmasterId, own)) && this.requiredValues().every((field) => contact[field]),
    );
  });
  readonly choices = computed(() => {
    const type = this.tag()?.contactTypeId;
    const companies = this.companyFilter() ?? [];
    return this.#options()
      .filter((contact) => !type || hasContactType(contact, type))
      .filter(({ companyId }) => !companies.length || companies.some((id) => same(id, companyId)))
      .map(choice);
  });

  readonly #givenId = computed(() => this.selectedGuest()?.guestmasterId);
  /** What the host gave last, or what the user has chosen since. */
  readonly #id = linkedSignal(() => this.#givenId() || null);
  /** The list may not have it yet, or not with all that the field asks for. */
  readonly #created = signal<ContactOption | undefined>(undefined);
  readonly chosen = computed(() => {
    const id = this.#id();
    return id ? [...this.#options(), this.#created()].find((contact) => same(contact?.guestmasterId, id)) : undefined;
  });

  readonly isOn = isSet;
  touched = () => {};
  #report: (id: number | null) => void = () => {};

  constructor() {
    this.#contacts.getGuestForContactField();
    toObservable(this.companyFilter)
      .pipe(skip(1), delay(0), takeUntilDestroyed())
      .subscribe((companies) => {
        const contact = this.chosen();
        if (companies && contact && !companies.some((id) => same(id, contact.companyId))) this.choose(null);
      });
  }

  choose(contact: ContactOption | null): void {
    const id = contact?.guestmasterId ?? null;
    this.#id.set(id);
    this.#changedByUser.set(true);
    this.contactSelected.emit(id);
    this.contactNameSelected.emit(contact && contactName(contact));
    this.#report(id);
  }

  /** Enters a contact who isn't there yet and chooses them. */
  async create(): Promise<void> {
    const data = { isDialog: true, isContactForm: true };
    // The focus comes back here after the dialog; in the field it would open the list again.
    this.#host.focus();
    const reply = await this.#dialogs.open(import('../new-record/new-record.component'), data);
    if (!reply || !('result' in reply)) return;
    const { guestMasterId, firstName, lastName } = reply.result;
    const created = { guestmasterId: guestMasterId!, guestName: `${firstName} ${lastName}` };
    this.#created.set(created);
    this.#contacts.add(created);
    this.choose(created);
  }

  writeValue(id: number | null): void {
    this.#id.set(id || null);
    this.#changedByUser.set(false);
  }

  registerOnChange(report: (id: number | null) => void): void {
    this.#report = report;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  setDisabledState(disabled: boolean): void {
    this.disabled.set(disabled);
  }
}

function choice(contact: ContactOption): Choice<ContactOption> {
  const { email, MobilePhone, companyName, typeList } = contact;
  const name = typeList ? `${contactName(contact)} (${typeList})` : contactName(contact);
  const reach = [email, MobilePhone].filter(Boolean).join(' - ');
  return {
    text: contact.guestName,
    value: contact,
    lines: [name, reach, companyName].filter((line) => line) as string[],
  };
}
