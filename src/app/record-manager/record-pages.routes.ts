/*
 * Maps the addresses of single records to two lazily loaded components, the form for a new record
 * and the record page. The parent route has an empty path, so it adds no segment and only shares
 * the form providers.
 */
import type { Routes } from '@angular/router';

import { SettingsResolver } from '../core/config.service';
import { RecordAccessGuard } from '../core/routing/access-guards';
import { TranslationResolver } from '../core/translation.service';
import { formProviders } from '../shared/fields/form-providers';
import { askAhead } from './record-page/ask-ahead.guard';

/**
 * Spread into each route for a new record, which adds its own path and type.
 */
const newRecord = {
  resolve: { settings: SettingsResolver },
  loadComponent: () => import('../records/new-record/new-record.component').then((m) => m.NewRecordComponent),
};

/** The routes of single records. Fixed paths come first, because the route of the record page matches any two segments. */
export const recordPages: Routes = [
  {
    path: '',
    providers: formProviders,
    children: [
      { path: 'contacts/new', ...newRecord, data: { type: 'contacts' } },
      { path: 'guest/new', ...newRecord, data: { type: 'guest' } },
      { path: ':id/list/new', ...newRecord, data: { type: 'guest' } },
      {
        path: ':type/:id',
        canActivate: [RecordAccessGuard, askAhead],
        resolve: { translateItems: TranslationResolver },
        data: { reused: true },
        // The page reads the resolved translateItems from its route to check the type segment.
        loadComponent: () => import('./record-page/record.page').then((m) => m.RecordComponent),
      },
    ],
  },
];
