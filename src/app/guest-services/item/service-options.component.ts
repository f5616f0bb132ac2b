/*
 * Lets the user add, change and remove the options of a service. Input goes from the form through
 * `submitOption`, which checks it and then takes one of three ways: collect it for a new service,
 * update the line being edited, or add a line to a stored service. `edited` tells the last two
 * apart and also shapes the list of choices. Requests for lines of a stored service end with a
 * reload, whereas the lines of a new one live only in a signal until the dialog sends them.
 */
import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, Validators } from '@angular/forms';
import { finalize, map, type Observable, of, tap } from 'rxjs';

import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { injectOnNewest } from '../../core/requests/newest';
import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { discardQuestion } from '../../shared/dialogs/dialog.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { emptyAllOnceAdded } from '../../shared/forms/next-entry';
import { changes } from '../../shared/forms/sent-values';
import { TableComponent } from '../../shared/lists/table.component';
import { amountFormat } from '../../shared/money/amount-rules';
import { MoneyPipe } from '../../shared/money/money.pipe';
import { newOptionId, type ServiceItemOption } from '../service.model';
import { ServicesService } from '../services.service';
import { fixedChoices } from '../service-codes.model';

/** Converts an option into values of the form. */
const lineValues = (line: ServiceItemOption) => ({
  itemOptions: line.refServiceItemOptionId,
  itemOptionValue: line.value,
  selectLimit: String(line.selectLimit),
  isOptionAvailable: String(line.isOptionAvailable),
});

/** Converts the form's values for a request. A new option has the id 0. */
const linkOf = ({ itemOptions, itemOptionValue: value, ...held }: ReturnType<typeof lineValues>) => ({
  refServiceItemOptionId: itemOptions === newOptionId ? 0 : itemOptions,
  value,
  ...held,
});

/**
 * The options that a guest can add to an order. For a stored service, changes are saved at once. For a new one, they are
 * collected in `pending`.
 */
@Component({
  selector: 'service-options',
  imports: [formParts, MoneyPipe, TableComponent],
  host: { '(keydown.enter)': 'entered($event)' },
  templateUrl: './service-options.component.html',
  styles: ':host { display: block; } .badge { margin-inline-start: 0.5rem; }',
})
export class ServiceOptionsComponent implements OnInit {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();
  readonly #service = inject(ServicesService);
  protected readonly choices = fixedChoices;

  /** The id of the service. Undefined for a new one. */
  readonly itemId = input<number>();

  readonly pending = signal<ServiceItemOption[]>([]);
  protected readonly stored = new LoadedList((id: number) => this.#service.fetchAllServiceItemSubOptions(id));
  /**
   * An id of 0 counts as a new service here, as it does in `submitOption`.
   */
  readonly lines = computed(() => (this.itemId() ? this.stored.rows() : this.pending()));
  /** The option that is being edited, as it was before. */
  protected readonly edited = signal<ServiceItemOption | undefined>(undefined);
  /**
   * An existing line can't be turned into a new option, so that entry is missing during editing.
   * The filter prevents a second entry with the same id.
   */
  protected readonly catalogue = withRows(
    this.#service.options,
    computed(() => [
      ...(this.edited() ? [] : [{ option: newOptionId, title: 'New option…' }]),
      ...this.#service.options.rows().filter(({ option }) => option !== newOptionId),
    ]),
  );

  protected readonly form = new FormGroup({
    itemOptions: preset(0),
    newOptionName: preset(''),
    newOptionDescription: preset(''),
    itemOptionValue: optional<number>(Validators.min(0), amountFormat()),
    selectLimit: optional(),
    isOptionAvailable: optional(),
  });
  readonly #events = toSignal(this.form.events);
  readonly #chosen = toSignal(this.form.controls.itemOptions.valueChanges);
  protected readonly isNewOption = computed(() => this.#chosen() === newOptionId);
  /** Whether the fields contain input that was not added yet. */
  readonly unfinished = computed(() => (this.#events(), this.form.dirty));

  ngOnInit(): void {
    const id = this.itemId();
    this.#service.getOptionsByCustomerByCustomer();
    // Setting the defaults by code doesn't mark the form as dirty, so `unfinished` stays false
    // until the user enters something.
    if (id) this.stored.load(id);
    else this.form.patchValue({ selectLimit: '0', isOptionAvailable: '1' });
  }

  protected isAvailable({ isOptionAvailable }: ServiceItemOption): boolean {
    // A missing value counts as available, and '1' is treated like 1.
    return Number(isOptionAvailable ?? 1) === 1;
  }

  /** The Enter key adds the option. Otherwise it would save the whole service. */
  protected entered(event: Event): void {
    // Enter on a button or in a multi-line field keeps its usual effect.
    if (!(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    this.submitOption();
  }

  protected submitOption(): void {
    const { newOptionName, newOptionDescription, ...values } = this.form.getRawValue();
    const { itemOptions, itemOptionValue: value } = values;
    const isNew = this.isNewOption();
    const name = isNew
      ? newOptionName.trim()
      : this.catalogue.rows().find(({ option }) => option === itemOptions)?.title;
    // A price of 0 is allowed and only null is refused. The name is missing if the new one
    // consists of spaces or if the chosen option isn't in the catalogue.
    if (value === null || !name || this.form.invalid)
      return void this.#notices.show('Invalid or Missing field', 'Error');

    const link = linkOf({ ...values, itemOptionValue: value });
    const [serviceItemId, edited] = [this.itemId(), this.edited()];
    const description = isNew ? newOptionDescription : '';
    if (!serviceItemId) return this.#addPending({ ...link, name }, description);
    // An edit starts from the newest line on the server and puts only the user's own changes on
    // top. If the user sets the price from 5 to 6 while a colleague raises the limit from 1 to 2,
    // price 6 and limit 2 are sent.
    const request = edited
      ? this.#onNewest(this.#newest(edited), (line) =>
          this.#service.updateServiceItemOptions(
            basedOn(line, {
              ...linkOf({ ...lineValues(line), ...changes(values, lineValues(edited)) }),
              serviceItemOptionId: edited.serviceItemOptionId,
            }),
          ),
        )
      : this.#service
          .addOneServiceItemOptions({ ...link, serviceItemId, name: isNew ? name : '', description })
          .pipe(map(() => 'Option Added'));
    const empty = emptyAllOnceAdded(this.form, { itemOptions: newOptionId });
    this.#change(
      request.pipe(
        tap(() => {
          // Editing ends and the fields are emptied only on success, so a failed request leaves
          // the input ready for another try. A new option also has to appear in the catalogue,
          // which is therefore loaded again.
          this.edited.set(undefined);
          empty();
          if (isNew) this.#service.getOptionsByCustomerByCustomer();
        }),
      ),
    );
  }

  protected async editServiceOption(line: ServiceItemOption): Promise<void> {
    if (this.unfinished() && !(await this.#dialogs.confirm(discardQuestion))) return;
    this.edited.set(line);
    // The reset also clears the dirty state, so an opened line counts as unfinished only after a
    // change.
    this.form.reset(lineValues(line));
  }

  protected cancelServiceOption(): void {
    this.edited.set(undefined);
    this.form.reset({ itemOptions: newOptionId });
  }

  protected async deleteServiceOption(line: ServiceItemOption): Promise<void> {
    const { serviceItemOptionId } = line;
    // A line without an id exists only in `pending`. It is found by identity, because two lines
    // can have equal values, and it goes without a question since nothing stored is lost.
    if (!serviceItemOptionId) return this.pending.update((lines) => lines.filter((option) => option !== line));
    if (!(await this.#dialogs.confirm({ message: `Delete the option "${line.name}"?` }))) return;
    // Otherwise the form could still send an update for the removed line.
    if (serviceItemOptionId === this.edited()?.serviceItemOptionId) this.cancelServiceOption();
    this.#change(this.#service.removeServiceItemOptions({ serviceItemOptionId }));
  }

  /**
   * Gives undefined if the line has been removed in the meantime.
   */
  #newest({ serviceItemOptionId }: ServiceItemOption): Observable<ServiceItemOption | undefined> {
    return this.stored
      .newest()
      .pipe(map((lines) => lines.find((line) => line.serviceItemOptionId === serviceItemOptionId)));
  }

  /**
   * A new option is created in the catalogue at once, although the service doesn't exist yet,
   * because the line needs a real id. If the server answers with id 57, the line's 0 becomes 57
   * before it is collected.
   */
  #addPending(line: ServiceItemOption, description: string): void {
    const optionId = line.refServiceItemOptionId
      ? of(line.refServiceItemOptionId)
      : this.#service.addServiceItemOptions({ name: line.name, description }).pipe(
          map(({ insertId }) => insertId),
          tap(() => this.#service.getOptionsByCustomerByCustomer()),
        );
    optionId
      .pipe(
        tap((id) => {
          // A new array is set, since changing the old one in place wouldn't notify the signal's
          // readers.
          this.pending.update((lines) => [...lines, { ...line, refServiceItemOptionId: id }]);
          // Price, limit and choice stay for the next entry. The reset also clears the dirty
          // state, which would otherwise make the dialog refuse to save because of an unfinished
          // option.
          this.form.reset({ ...this.form.getRawValue(), newOptionName: '', newOptionDescription: '' });
        }),
      )
      .subscribe(this.#notices.outcome('Option added', 'Ok'));
  }

  /**
   * Reloads the options, because only the server knows the id of a new one. This is also done after an error, because a
   * colleague may have removed the option, or only the reply was lost.
   */
  #change(request: Observable<string>): void {
    request.pipe(finalize(() => this.stored.renew())).subscribe(this.#notices.outcome());
  }
}
