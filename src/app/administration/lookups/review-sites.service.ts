import { Injectable } from '@angular/core';

import { lookupList } from './lookup-list';
import type { ReviewSiteRecord } from './lookup.model';

/** Requests for the websites on which guests are asked to leave a review. */
@Injectable({ providedIn: 'root' })
export class ReviewSitesService {
  readonly #kept = lookupList<ReviewSiteRecord, 'externalReviewSiteId'>(
    '/externalReviewSites',
    'externalReviewSiteId',
    'External review site',
  );

  readonly sites = this.#kept.list;
  readonly getExternalReviewSites = this.#kept.get;
  readonly addReviewSite = this.#kept.add;
  readonly editReviewSite = this.#kept.edit;
  readonly removeReviewSite = this.#kept.remove;
}
