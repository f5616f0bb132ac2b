/*
 * Loads and saves the booking widget's settings, its mapping and its rate type descriptions for
 * the customer who is logged in. Pages start a load and then read the shared lists, which stay in
 * this one root instance. Settings and mapping come from the same request, but only the settings
 * are kept in a list here. A saved setting is put into that list directly, while the other two
 * saves leave the lists as they are.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { CustomerDocument } from '../documents/document.model';
import { type CustomerMessage, CustomerMessageType } from '../guest-messages/stored-message.model';
import { type Label, ModuleId } from '../labels/label.model';
import { LabelsService } from '../labels/labels.service';
import type { BookingWidgetOption, RateTypeDescription } from './booking-widget.model';

/** Requests for the settings of the booking widget, and the lists that they choose from. */
@Injectable({ providedIn: 'root' })
export class BookingConfigService {
  readonly #appServer = inject(AppServerService);
  readonly #labels = inject(LabelsService);
  readonly #login = inject(LoginService);

  /**
   * The default covers a reply without config, so the list is then empty.
   */
  readonly bookingConfig = new LoadedList(() => this.#options().pipe(map(({ config = [] }) => config)));
  readonly documents = new LoadedList(() =>
    this.#appServer.query<CustomerDocument[]>('/documents/getCustomerDocuments', this.#own()),
  );
  /**
   * Keeps guest messages only. Number() lets an id that arrives as text, such as "3", pass the
   * strict comparison with a number.
   */
  readonly messages = new LoadedList(() =>
    this.#get<{ customerMessages?: CustomerMessage[] }>('/customerMessage/getMessagesByCustomer').pipe(
      map(({ customerMessages = [] }) =>
        customerMessages.filter((message) => Number(message.refCustomerMessageTypeId) === CustomerMessageType.guest),
      ),
    ),
  );
  readonly configLabels = new LoadedList<Label>(() =>
    this.#labels.getCustomerLabelsDirect([ModuleId.stay, ModuleId.room, ModuleId.label]),
  );

  getBookingWidgetConfig(): void {
    this.bookingConfig.load();
  }

  getDocuments(): void {
    this.documents.load();
  }

  getMessages(): void {
    this.messages.load();
  }

  getConfigLabels(): void {
    this.configLabels.load();
  }

  /**
   * Sends its own request and doesn't touch bookingConfig, so the caller has to hold the result.
   */
  getMapping(): Observable<BookingWidgetOption[]> {
    return this.#options().pipe(map(({ mapping = [] }) => mapping));
  }

  getRateTypeDescriptions(): Observable<RateTypeDescription[]> {
    return this.#get('/bookingConfig/getRateTypeDescriptions');
  }

  /**
   * Looks the setting up by propertyname in newly requested rows. The result is undefined if no
   * row has that name, for example for an entry that is only in the mapping.
   */
  newestSetting({ propertyname }: BookingWidgetOption): Observable<BookingWidgetOption | undefined> {
    return this.bookingConfig
      .newest()
      .pipe(map((options) => options.find((option) => option.propertyname === propertyname)));
  }

  /** Doesn't block the page, because a text is saved while the user moves to the next field. */
  saveBookingConfig(setting: BookingWidgetOption): Observable<unknown> {
    const { propertyname } = setting;
    // Swaps in the saved setting at its old position. A setting that isn't in the list isn't
    // added.
    const withSaved = (option: BookingWidgetOption) => (option.propertyname === propertyname ? setting : option);
    // The list changes only after the server has replied, so a failed save leaves the old value in
    // it. asOf comes after the spread, so it wins over a property of that name in the setting.
    return this.#appServer
      .set('/bookingConfig/saveBookingConfig', this.#own({ propertyname }), { ...setting, asOf: versionOf(setting) })
      .pipe(tap(() => this.bookingConfig.change((options) => options.map(withSaved))));
  }

  /**
   * The version comes from the caller, because the mapping isn't stored here.
   */
  saveBookingMapping(mapping: (object | null)[], version: number | undefined): Observable<unknown> {
    return this.#appServer.update('/bookingConfig/saveBookingMapping', this.#own({ mapping }), version);
  }

  saveRateTypeDescriptions(
    ratetypedescriptions: RateTypeDescription[],
    version: number | undefined,
  ): Observable<RateTypeDescription[]> {
    return this.#appServer.update(
      '/bookingConfig/saveRateTypeDescriptions',
      this.#own({ ratetypedescriptions }),
      version,
    );
  }

  #options(): Observable<{ config?: BookingWidgetOption[]; mapping?: BookingWidgetOption[] }> {
    return this.#appServer.query('/bookingConfig/getBookingConfigOptions', this.#own());
  }

  /**
   * Appends the query string itself, so path must not contain a "?" already.
   */
  #get<T>(path: string): Observable<T> {
    return this.#appServer.getURL(`${path}?customerId=${this.#login.user.customerId}`);
  }

  /**
   * customerId comes last, so a body can't replace it. It is read for each request, not once when
   * the service is created.
   */
  #own(body: object = {}): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}
