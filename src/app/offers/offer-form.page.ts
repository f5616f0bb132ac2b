/*
 * Connects the offer's form to the server through an `Editor`, which receives functions for
 * loading, checking and saving. On a save, a chosen picture is turned into its stored form first,
 * then the label rows are completed and the request is built for an update or a creation. The
 * lists for the fields load separately, and the loyalty choices also depend on the stored offer.
 */
import { Component, computed, inject, input } from '@angular/core';
import { map } from 'rxjs';

import { CompanyRowsComponent } from '../companies/company-rows.component';
import { NoticeService } from '../core/notices/notice.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { TranslationService } from '../core/translation.service';
import { labelFilterValidation, withLabels } from '../label-filter/label-filter.model';
import { LabelRowsComponent } from '../label-filter/label-rows.component';
import { LabelsService } from '../labels/labels.service';
import { PlaceholderInsertComponent } from '../placeholders/placeholder-insert.component';
import { SurveyService } from '../posts/surveys/survey.service';
import { BuildingFilterComponent } from '../records/filters/building-filter.component';
import { GuestStatusService } from '../records/guest-status.service';
import { MediaFieldsComponent } from '../shared/files/media-fields.component';
import { injectStoredPicture } from '../shared/files/picture';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { audienceProblem, offerForm, offerRequest, offerValues, savedOffer } from './offer-form';
import { type Offer, offerDisplays } from './offer.model';
import { OfferService } from './offer.service';

/** The form for an offer. If the address names no offer, it creates new ones, one after the other. */
@Component({
  selector: 'app-offer-form',
  imports: [
    BuildingFilterComponent,
    CompanyRowsComponent,
    formParts,
    LabelRowsComponent,
    MediaFieldsComponent,
    PlaceholderInsertComponent,
  ],
  templateUrl: './offer-form.page.html',
  styles: `
    .stack {
      display: flex;
      flex-direction: column;
      gap: 0.875rem;

      > * {
        margin-block: 0 !important;
      }
    }
  `,
})
export class OfferFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(OfferService);
  readonly #storedPicture = injectStoredPicture();
  protected readonly labels = inject(LabelsService);
  protected readonly stayStatuses = inject(GuestStatusService).stayStatusList;
  protected readonly surveys = inject(SurveyService);
  protected readonly words = inject(TranslationService);
  protected readonly displays = offerDisplays;
  protected readonly statuses = [
    { value: 1, text: 'Active' },
    { value: 0, text: 'Inactive' },
  ];

  /**
   * A string, since it comes from the address. It decides whether an offer is loaded and what
   * happens after a save.
   */
  readonly offerId = input<string>();

  /**
   * Must stay above `editor`, whose initializer reads it.
   */
  readonly form = offerForm();
  readonly editor = new Editor<typeof this.form, Offer, Partial<Offer>, string | null>({
    form: this.form,
    // Without an id there is nothing to load. Otherwise the offer is picked from the full list,
    // with its numeric id turned into text for the comparison. An id that isn't in the list gives
    // undefined.
    load: () => {
      const id = this.offerId();
      if (!id) return undefined;
      return this.#service.getSingleOffer().pipe(map((all) => all.find(({ offerId }) => String(offerId) === id)));
    },
    captions: () => ({ companyFilter: 'the companies', tagFilterLines: 'Label Filter', buildings: 'the buildings' }),
    // The medium currently chosen in the form is passed along, so that `mediaOf` can take it into
    // account besides the stored picture and video.
    values: (offer) => offerValues(offer, this.form.controls.media.value),
    // The error appears only after an attempt to save, not while the first entries are made.
    problem: (): string => (this.editor.tried() ? audienceProblem(this.form.getRawValue()) : ''),
    // Runs for the picture only if it is the chosen medium. The result reaches `save` as its third
    // argument and replaces the picture from the form.
    prepare: ({ media, offerMainImage }) => (media === 'image' ? this.#storedPicture(offerMainImage) : null),
    save: (entered, stored, offerMainImage) => {
      const values = { ...entered, offerMainImage };
      // Uses the labels loaded at the time of saving, not those present when the form was opened.
      const tagFilterLines = withLabels(values.tagFilterLines, this.offeredLabels());
      const request = offerRequest({ ...values, tagFilterLines }, stored);
      const saving = stored ? this.#service.updateOffer(request) : this.#service.createOffer(request);
      // The user may have continued typing before the reply arrives, so the sent values are remembered.
      const saved = savedOffer(values, stored);
      return saving.pipe(map(() => saved));
    },
    next: () => ({}),
    saved: (offer): void => {
      void this.#notices.show(this.offerId() ? 'Offer updated' : 'Offer Created');
      // Only an updated offer is handed back to the editor as its new stored state. After a
      // creation, the form goes on to the next offer, so there is nothing to learn.
      if (this.offerId()) this.editor.learn(offer);
    },
  });

  protected readonly offeredLabels = computed(() => [...this.labels.custom.rows()]);
  protected readonly partners = new LoadedList(() => this.#service.getCustomerPartnerContent());
  protected readonly roomTypes = new LoadedList(() => this.#service.getRoomTypes());
  readonly #loyalties = new LoadedList(() => this.#service.getLoyaltyTypeContent());
  /** An inactive status is offered only if the offer already has it. */
  protected readonly loyalties = withRows(
    this.#loyalties,
    computed(() => [
      { gueststatusid: 0, description: `All ${this.words.guestWord}` },
      ...this.#loyalties
        .rows()
        .filter((loyalty) => loyalty.active || loyalty.gueststatusid === this.editor.stored()?.loyaltyStatusId),
    ]),
  );

  constructor() {
    // Loads the private loyalty list, because `loyalties` only derives its rows from it.
    for (const list of [this.partners, this.roomTypes, this.#loyalties]) list.load();
    this.surveys.getSurveys();
    this.labels.getCustomLabels();
  }

  /**
   * Reports a problem in the label rows themselves. Unmatched brackets are covered by
   * `audienceProblem` instead.
   */
  protected tellWhatIsMissing(): void {
    const { message } = labelFilterValidation(this.form.controls.tagFilterLines.value);
    if (message) void this.#notices.show(message, 'Error');
  }
}
