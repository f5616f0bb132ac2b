/*
 * Maps the paths of the administration area to their pages and sends the empty path on to `users`.
 * The targets are named in dynamic `import()` calls, so the code of a page is fetched when its
 * route is first needed, not with this table. Entries for a single page use `loadComponent` and
 * pick a component class from the imported file. Entries for an area with pages of its own use
 * `loadChildren` and pick a route table, whose paths continue the path given here.
 */
import type { Routes } from '@angular/router';

/**
 * `rooms` and `room` import the same file but pick different route tables. The router compares
 * whole path segments, so neither path catches the other. The redirect at the end needs
 * `pathMatch: 'full'`: an empty path is a prefix of every address, so without it unknown paths
 * would end at `users` too.
 */
export const administrationRoutes: Routes = [
  { path: 'rooms', loadChildren: () => import('../property/rooms.routes').then((m) => m.roomsRoutes) },

  { path: 'buildings', loadChildren: () => import('../property/buildings.routes').then((m) => m.buildingsRoutes) },

  {
    path: 'record-views',
    loadComponent: () => import('../record-views/record-view-list.page').then((m) => m.RecordViewListComponent),
  },

  { path: 'labels', loadChildren: () => import('../label-admin/label-admin.routes').then((m) => m.labelAdminRoutes) },

  { path: 'users', loadComponent: () => import('./users/users.page').then((m) => m.UsersComponent) },

  {
    path: 'user-tracking',
    loadComponent: () => import('./tracking/user-tracking.page').then((m) => m.UserTrackingComponent),
  },

  { path: 'services', loadChildren: () => import('../guest-services/services.routes').then((m) => m.serviceRoutes) },

  { path: 'info', loadChildren: () => import('./info/info.routes').then((m) => m.infoRoutes) },

  {
    path: 'configuration',
    loadComponent: () => import('./configuration/config-settings.page').then((m) => m.ConfigSettingsComponent),
  },

  {
    path: 'bookingwidget',
    loadComponent: () =>
      import('../booking-widget/booking-widget-config.page').then((m) => m.BookingWidgetConfigComponent),
  },

  {
    path: 'extension-config',
    loadComponent: () => import('./extension/extension-config.page').then((m) => m.ExtensionConfigComponent),
  },

  {
    path: 'dining-rooms',
    loadComponent: () => import('./lookups/dining-rooms.page').then((m) => m.DiningRoomsComponent),
  },

  {
    path: 'external-review-sites',
    loadComponent: () => import('./lookups/review-sites.page').then((m) => m.ExternalReviewSitesComponent),
  },

  {
    path: 'loyalty',
    loadComponent: () => import('./lookups/loyalty.page').then((m) => m.LoyaltyComponent),
  },

  {
    path: 'guest-import',
    loadComponent: () => import('./guest-import/guest-import.page').then((m) => m.GuestImportComponent),
  },

  {
    path: 'translate',
    loadComponent: () => import('./configuration/translate.page').then((m) => m.TranslateComponent),
  },

  {
    path: 'locations',
    loadComponent: () => import('./locations/locations.page').then((m) => m.LocationsComponent),
  },

  {
    path: 'fieldvisibility',
    // This page is in the `label-admin` folder but isn't reached through `labels`; it has its own
    // path here.
    loadComponent: () =>
      import('../label-admin/visibility/field-visibility.page').then((m) => m.FieldVisibilityComponent),
  },

  {
    path: 'panelvisibility',
    loadComponent: () =>
      import('../label-admin/visibility/panel-visibility.page').then((m) => m.PanelVisibilityComponent),
  },

  {
    path: 'import-email',
    loadChildren: () => import('./import-email/import-email.routes').then((m) => m.importEmailRoutes),
  },

  {
    path: 'paymenttype',
    loadComponent: () => import('./lookups/payment-type-list.page').then((m) => m.PaymentTypeListComponent),
  },

  { path: 'room', loadChildren: () => import('../property/rooms.routes').then((m) => m.roomRoutes) },

  {
    path: 'custom-pages',
    loadChildren: () => import('../custom-pages/custom-pages.routes').then((m) => m.customPageRoutes),
  },

  { path: '', pathMatch: 'full', redirectTo: 'users' },
];
