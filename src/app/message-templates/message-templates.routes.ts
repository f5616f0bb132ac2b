/*
 * Maps the addresses below the message templates to pages, each loaded only when its route is
 * first opened. Creating and copying share one page, as do the two routes for a keyword, so a page
 * has to tell its cases apart by the route parameter.
 */
import type { Routes } from '@angular/router';

/**
 * With `copyId` in the address, the page starts from a copy. Without it, nothing is named to copy.
 */
const create = {
  loadComponent: () => import('./form/messages-create.page').then((m) => m.MessagesCreateComponent),
};
const keyword = {
  loadComponent: () => import('./keywords/keywords-form.page').then((m) => m.KeywordsFormComponent),
};

export const messageTemplateRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./list/messages-listing.page').then((m) => m.MessagesListingComponent),
  },
  { path: 'new', ...create },
  { path: 'copy/:copyId', ...create },
  {
    path: 'update/:messageId',
    loadComponent: () => import('./form/messages-update.page').then((m) => m.MessagesUpdateComponent),
  },
  {
    path: 'keywords',
    loadComponent: () => import('./keywords/keywords-list.page').then((m) => m.KeywordsListComponent),
  },
  { path: 'keywords/new', ...keyword },
  { path: 'keywords/update/:keywordId', ...keyword },
];
