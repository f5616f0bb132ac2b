/*
 * Lets the user enter one tax rate in a dialog and sends it to the server unless an equal one is
 * already there. The row handed to the dialog goes through rateValues into the form, and #save
 * turns the form back into a stored rate. The customer's rates, requested on opening, serve the
 * check for duplicates. Closing with true tells the opener that something was saved.
 */
import { Component, inject } from '@angular/core';
import { type Observable, of } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { RoomTypesService } from '../../rooms/room-types.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { followedControls } from '../../shared/forms/asked-while';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { editedRow } from '../../shared/forms/edited-row';
import { changes } from '../../shared/forms/sent-values';
import type { TaxRate } from '../invoice-item.model';
import { InvoicesService } from '../invoices.service';
import { rateValues, taxRateForm } from './tax-rate-form';
import { alreadyDefined, asFactor, isDefined } from './tax-rate.model';
import { TaxRateService } from './tax-rate.service';

const inReview = {
  title: 'Request Sent',
  message: 'Your request as been sent to our team. Once we confirm the changes are accurate we will update the data.',
  buttons: [{ label: 'OK', value: 'OK' }],
};

/** Creates or changes a tax rate. Closes with true after saving. */
@Component({
  selector: 'app-invoice-tax-rate-form',
  imports: [formParts],
  templateUrl: './tax-rate-form.dialog.html',
})
export class TaxRateFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #rooms = inject(RoomTypesService);
  readonly #service = inject(TaxRateService);
  readonly dialog = injectDialog<Partial<TaxRate>, true>();

  protected readonly types = inject(InvoicesService).choices('taxRateTypes');
  protected readonly countries = this.#service.countryList;
  protected readonly roomTypes = this.#rooms.lists.standardRoomTypes;

  readonly form = taxRateForm();
  /**
   * Data without a taxrateId counts as a new rate, so the first function returns undefined for it.
   */
  readonly editor = new Editor({
    form: this.form,
    ...editedRow<TaxRate>(
      () => (this.dialog.data.taxrateId ? (this.dialog.data as TaxRate) : undefined),
      'taxrateId',
      () => this.#service.taxRates.newest(),
    ),
    values: rateValues,
    save: (_values, stored) => this.#save(stored),
    saved: ({ result }) => this.#saved(result),
  });
  protected readonly fields = followedControls(this.form);

  constructor() {
    this.#rooms.getStandardRoomTypes();
    this.#service.getCountries();
    // The list belongs to a service that outlives the dialog, so rows from an earlier opening are
    // dropped before the new request. Called without a city or zip, getCustomerTaxRates loads
    // taxRates and not buildingTaxRates.
    this.#service.taxRates.clear();
    this.#service.getCustomerTaxRates();
  }

  #save(stored: Partial<TaxRate> = {}): Observable<{ result?: string } | false> {
    const { taxratepercentage: percent, locations, roomTypes, ...others } = this.form.getRawValue();
    // Null and 0 pass through unconverted, 6 becomes 0.06. This comes before the comparison in
    // changes(), because the stored value is a factor too.
    const values = { ...others, taxratepercentage: percent && asFactor(percent) };
    // Type, places and room types are set last, so they are complete even if unchanged. isDefined
    // builds its keys from them.
    const rate = {
      ...stored,
      ...changes(values, stored),
      taxratetypeId: values.taxratetypeId!,
      locations: locations.map(({ countryId, ...place }) => ({ ...place, ...(countryId && { countryId }) })),
      roomTypes: roomTypes ?? [],
    };
    // The rate's own stored row doesn't count as a duplicate, since isDefined skips rows with the
    // same taxrateId.
    if (!isDefined(rate, this.#service.taxRates.rows())) return this.#service.addTaxRate(rate);
    void this.#notices.show(alreadyDefined);
    return of(false);
  }

  #saved(result: string | undefined): void {
    // The dialog isn't closed in this case, so the opener gets no true for a change that is yet to
    // be confirmed.
    if (result === 'Message Sent') return void this.#dialogs.ask(inReview);
    void this.#notices.show('Tax Rate saved');
    this.dialog.close(true);
  }
}
