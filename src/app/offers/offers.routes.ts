/*
 * Leads to the list of offers and to one form, which edits an offer if the address contains
 * `offerId`.
 */
import type { Routes } from '@angular/router';

const form = {
  loadComponent: () => import('./offer-form.page').then((m) => m.OfferFormComponent),
};

export const offerRoutes: Routes = [
  { path: '', pathMatch: 'full', loadComponent: () => import('./offer-view.page').then((m) => m.OfferViewComponent) },
  { path: 'new', ...form },
  { path: 'update/:offerId', ...form },
];
