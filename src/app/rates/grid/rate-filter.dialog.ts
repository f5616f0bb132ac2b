/*
 * Collects the conditions for the rate grid in one form and closes with the resulting filter.
 * Three commands share this form: choose records the command and adapts the check of the name,
 * then the submit runs through the editor into #submit, which branches on the command. Applying
 * returns the filter at once, while saving and updating also store it on the device and send it to
 * the server. The list of saved filters fills the form in the other direction, and any later
 * change of the form clears that selection.
 */
import { Component, computed, inject, Injector } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, Validators } from '@angular/forms';
import { map, type Observable, of, tap } from 'rxjs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { RoomTypesService } from '../../rooms/room-types.service';
import { pickedDay, today, utcNoon } from '../../shared/dates/days';
import { startToday } from '../../shared/dates/passing-days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { type ControlsOf, notBlank, optional, preset, required } from '../../shared/forms/controls';
import { asText } from '../../shared/forms/draft';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { timeFrameControls, typeControls } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import { RateTypeFieldsComponent } from '../rate-type-fields.component';
import type { RateFilter, SavedRateFilter } from '../rate.model';
import { forgetFilter, parsedFilter, storeFilter } from './stored-filter';

/**
 * Applying only uses the filter, save creates a named one, and update changes a named one.
 */
type Command = 'apply' | 'update' | 'save';

/**
 * Removes nulls and duplicates and sorts the rest: TX, null, CA, TX becomes CA, TX.
 */
const distinct = (texts: (string | null)[]) => [...new Set(texts.filter((text) => text !== null))].sort();

/** The filter of the rate grid. The user can save it under a name. The last filter is also stored on this device. */
@Component({
  selector: 'app-rates-filter',
  imports: [CompanySelectComponent, formParts, RateTypeFieldsComponent],
  templateUrl: './rate-filter.dialog.html',
})
export class RateFilterDialog {
  readonly #injector = inject(Injector);
  readonly #notices = inject(NoticeService);
  readonly #rate = inject(RateTemplateService);
  readonly dialog = injectDialog<RateFilter | undefined, RateFilter>();
  /**
   * Read by #submit and set by choose together with the validators of the name, so the two must
   * change together.
   */
  #command: Command = 'apply';

  readonly form = new FormGroup({
    ...timeFrameControls(),
    ...typeControls(),
    roomTypeId: required<number>(),
    state: optional(),
    cities: optional<string[]>(),
    countryId: optional<number>(),
    buildings: optional<number[]>(),
    companyId: optional<number>(),
    baseroom: preset(false),
    savedguestfiltername: optional(),
  } satisfies ControlsOf<RateFilter>);
  readonly editor = new Editor({
    form: this.form,
    save: () => this.#submit(),
    saved: (filter) => this.dialog.close(filter),
  });

  protected readonly chosen = optional();
  /**
   * Each time the saved filters arrive, the one that matches the applied filter is preselected, or
   * none if there is no match.
   */
  protected readonly saved = new LoadedList(() =>
    this.#rate
      .getSavedRateFilters()
      .pipe(tap((saved) => this.chosen.setValue(this.#inUse(saved)?.savedguestfiltername ?? null))),
  );
  protected readonly roomTypes = inject(RoomTypesService).lists.roomTypesByCustomer;
  protected readonly buildings = new LoadedList(() => this.#rate.getBuildings());
  protected readonly countries = new LoadedList(() => this.#rate.getCountries());
  readonly #places = new LoadedList(() => this.#rate.getLocations().pipe(map(({ locations }) => locations ?? [])));
  /**
   * Has no value until the control first reports one. It already listens when the constructor
   * fills the form, so it also receives the state of the filter that was passed in.
   */
  readonly #state = toSignal(this.form.controls.state.valueChanges);
  protected readonly states = withRows(
    this.#places,
    computed(() => distinct(this.#places.rows().map(({ state }) => state))),
  );
  /**
   * Without a chosen state, each place is compared with its own state and therefore matches, so
   * all cities are offered. With TX chosen, places in other states turn into null, which distinct
   * removes.
   */
  protected readonly cities = withRows(
    this.#places,
    computed(() =>
      distinct(this.#places.rows().map(({ state, city }) => (state === (this.#state() ?? state) ? city : null))),
    ),
  );

  constructor() {
    // The lists are independent of each other, so they are all requested at once.
    for (const list of [this.saved, this.roomTypes, this.buildings, this.countries, this.#places]) list.load();
    this.#show(this.dialog.data);
    // After a change, no saved filter is selected, so the user can choose the same one again.
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.chosen.reset());
  }

  protected takeSaved(): void {
    // The name must be read before #show, because filling the form triggers the subscription in
    // the constructor, which clears the selection. It is put back at the end.
    const name = this.chosen.value;
    const text = this.#savedAs(name)?.savedguestfilterobject;
    if (!text) return;
    this.#show(parsedFilter(text));
    this.chosen.setValue(name);
  }

  /** The saved filter that is in use. Undefined if its values were changed before they were applied. */
  #inUse(all: SavedRateFilter[]): SavedRateFilter | undefined {
    // Compares each control of the form, including the name, as text. Properties that have no
    // control are ignored. If no filter was applied or the stored text gives none, nothing
    // matches.
    const [names, applied] = [Object.keys(this.form.controls) as (keyof RateFilter)[], this.dialog.data];
    return all.find((saved) => {
      const filter = parsedFilter(saved.savedguestfilterobject);
      return filter && applied && names.every((name) => asText(filter[name]) === asText(applied[name]));
    });
  }

  protected reset(): void {
    forgetFilter();
    this.chosen.reset();
    this.#show(undefined);
  }

  /** Runs before the form is submitted. The name is required only for saving. */
  protected choose(command: Command): void {
    this.#command = command;
    const name = this.form.controls.savedguestfiltername;
    // Setting validators doesn't check the value again, so the next line does. Without it, the
    // form would keep the validity that it had under the previous command.
    name.setValidators(command === 'apply' ? [] : [Validators.required, notBlank]);
    name.updateValueAndValidity();
  }

  /** Saves or deletes a filter. These buttons aren't submit buttons, so that the Enter key means "Apply". */
  protected keep(command: Command, click: Event): void {
    this.choose(command);
    // Unlike submit(), requestSubmit() fires the submit event, so the form's handler runs.
    // currentTarget is the button itself even if the click hit an icon inside it, and the button
    // must belong to a form.
    (click.currentTarget as HTMLButtonElement).form!.requestSubmit();
  }

  #show(filter: RateFilter | undefined): void {
    // Controls that the filter doesn't mention are reset too, so nothing remains from an earlier
    // filter.
    this.form.reset({ ...filter, startdate: pickedDay(filter?.startdate), enddate: pickedDay(filter?.enddate) });
    if (filter) return;
    const { startdate, enddate } = this.form.controls;
    enddate.setValue(today());
    // The injector is passed along because #show also runs after construction, for example from
    // reset, when inject() is no longer possible.
    startToday(startdate, { reckoned: [enddate], injector: this.#injector });
  }

  #submit(): Observable<RateFilter | false> {
    // The dates must be filled in here. An empty list of buildings is sent as an empty array, and
    // a name of only spaces as undefined, while " Summer " becomes "Summer".
    const { startdate, enddate, buildings, savedguestfiltername: name, ...values } = this.form.getRawValue();
    const filter: RateFilter = {
      ...values,
      buildings: buildings ?? [],
      startdate: utcNoon(startdate!),
      enddate: utcNoon(enddate!),
      savedguestfiltername: name?.trim() || undefined,
    };
    if (this.#command === 'apply') return of(filter);
    // Stored before the name is checked and before the request, because the grid page picks up the
    // stored filter even if the dialog closes without a result.
    storeFilter(filter);
    // Only a new filter needs an unused name, since an update refers to an existing one. False
    // tells the editor that nothing was saved.
    if (this.#command === 'save' && this.#savedAs(filter.savedguestfiltername)) {
      void this.#notices.show('Filter Name already exists');
      return of(false);
    }
    const [request, notice] =
      this.#command === 'save'
        ? [this.#rate.saveRateFilter(filter), 'Rate Filter Saved']
        : [this.#rate.updateRateFilter(filter), 'Rate Filter Updated'];
    // The reply of the server is replaced with the filter itself, which is what the dialog
    // returns.
    return request.pipe(
      tap(() => void this.#notices.show(notice)),
      map(() => filter),
    );
  }

  #savedAs(name: string | null | undefined) {
    return this.saved.rows().find(({ savedguestfiltername }) => savedguestfiltername === name);
  }
}
