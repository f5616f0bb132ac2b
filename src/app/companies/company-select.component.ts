import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  forwardRef,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';

import { LoginService } from '../core/login.service';
import type { Label } from '../labels/label.model';
import type { Choice } from '../shared/forms/choice';
import { ChoiceFieldComponent } from '../shared/forms/choice-field.component';
import { SyncMarkComponent } from '../shared/forms/sync-mark.component';
import { injectDialogs } from '../shared/dialogs/dialogs';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';

/** What the field is for: a label whose value it edits, or just a name. */
export type CompanyFieldTag = Pick<Label, 'tagName'> &
  Partial<Pick<Label, 'readonly' | 'importantField' | 'syncstatus' | 'companyTypeId'>> & { multi?: boolean };

/**
 * Chooses a company, or several. The value is the company's id (null for none) or the list of ids: as a form control, or
 * given as `selectedId` and told by `companySelected` and `companyRemoved`.
 */
@Component({
  selector: 'app-company-select',
  imports: [ChoiceFieldComponent, MatIcon, MatIconButton, MatTooltip, SyncMarkComponent],
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => CompanySelectComponent), multi: true }],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { tabindex: '-1', '[class.important-field]': 'isOn(tag().importantField)' },
  template: `
    <app-choice-field
      [label]="tag().tagName"
      [commands]="offersNew() ? ['None', 'New Company'] : ['None']"
      [choices]="choices"
      [chosenText]="company()?.text ?? ''"
      [chips]="several() ? chosen() : undefined"
      [required]="required()"
      [readonly]="isOn(tag().readonly)"
      [disabled]="disabled()"
      [hint]="changed() && tag().syncstatus === 1 ? 'Overriding synced value' : ''"
      (chosen)="choose($event)"
      (commanded)="$event === 'None' ? choose(null) : create()"
      (cleared)="choose(null)"
      (removed)="remove($event)"
      (left)="touched()"
    >
      <ng-container fieldEnd>
        @if (opensCompanies && company(); as company) {
          <a
            matIconButton
            target="_blank"
            matTooltip="View Company"
            matTooltipPosition="above"
            aria-label="View Company"
            [href]="'/main/manage/company/update/' + company.value.companyId"
          >
            <mat-icon svgIcon="apartment" />
          </a>
        }
        @if (!several() && tag().syncstatus; as status) {
          <app-sync-mark [status]="status" (refresh)="syncRefresh.emit(tag())" />
        }
      </ng-container>
    </app-choice-field>
  `,
})
export class CompanySelectComponent implements ControlValueAccessor {
  readonly #service = inject(CompanyService);
  readonly #dialogs = injectDialogs();
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #companies = toSignal(this.#service.companies, { requireSync: true });

  readonly tag = input<CompanyFieldTag>({ tagName: 'Company' });
  readonly multi = input(false, { transform: booleanAttribute });
  readonly selectedId = input<number | number[] | null>();
  readonly required = input(false, { transform: booleanAttribute });
  /** A filter has no use for a company that isn't there yet. */
  readonly offersNew = input(true);
  /** The chosen company; null for none. */
  readonly companySelected = output<CompanyRecord | null>();
  readonly companyRemoved = output<CompanyRecord>();
  /** The mark of a synced value has been clicked. */
  readonly syncRefresh = output<CompanyFieldTag>();

  readonly #ids = signal<number[]>([]);
  readonly disabled = signal(false);
  readonly changed = signal(false);
  /** The companies' pages need a right; opened without it, they would end the sign-in. */
  readonly opensCompanies = inject(LoginService).may('manage');

  readonly several = computed(() => this.multi() || Boolean(this.tag().multi));
  readonly choices = computed(() => {
    const type = this.tag().companyTypeId;
    return this.#companies()
      .filter(({ active, companytypeId }) => this.isOn(active) && (!type || Number(companytypeId) === Number(type)))
      .map(choice);
  });
  /** Found among all companies: a chosen one may have become inactive since. */
  readonly chosen = computed(() => {
    const all = this.#companies();
    return this.#ids()
      .flatMap((id) => all.find(({ companyId }) => Number(companyId) === id) ?? [])
      .map(choice);
  });
  readonly company = computed(() => (this.several() ? undefined : this.chosen()[0]));

  readonly isOn = (flag: unknown): boolean => Number(flag) === 1;
  #report: (value: number | number[] | null) => void = () => undefined;
  touched: () => void = () => undefined;

  constructor() {
    this.#service.getCompany();
    effect(() => {
      const selected = this.selectedId();
      if (selected !== undefined) untracked(() => this.writeValue(selected));
    });
  }

  writeValue(value: number | string | number[] | null | undefined): void {
    this.#ids.set([value ?? []].flat().map(Number).filter(Boolean));
    this.changed.set(false);
  }

  registerOnChange(report: (value: number | number[] | null) => void): void {
    this.#report = report;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  setDisabledState(disabled: boolean): void {
    this.disabled.set(disabled);
  }

  choose(company: CompanyRecord | null): void {
    const ids = company ? [Number(company.companyId)] : [];
    this.#set(this.several() ? [...this.#ids(), ...ids] : ids);
    this.companySelected.emit(company);
  }

  /** Enters a company that isn't there yet and chooses it. */
  async create(): Promise<void> {
    // The focus comes back here after the dialog; in the field it would open the list again.
    this.#host.focus();
    const company = await this.#dialogs.open(import('./new-company.dialog'));
    if (!company) return;
    this.#service.getCompany();
    this.choose(company);
  }

  remove(company: CompanyRecord): void {
    this.#set(this.#ids().toSpliced(this.#ids().indexOf(Number(company.companyId)), 1));
    this.companyRemoved.emit(company);
  }

  #set(ids: number[]): void {
    this.#ids.set(ids);
    this.changed.set(true);
    this.#report(this.several() ? ids : (ids[0] ?? null));
  }
}

const choice = (company: CompanyRecord): Choice<CompanyRecord> => ({ text: company.companyname, value: company });
