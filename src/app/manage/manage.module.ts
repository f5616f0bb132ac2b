/*
 * Maps the paths of the management area to code that is loaded when a path is first opened. Most
 * entries import a list of child routes, while `rates` loads a single page. The empty path leads
 * to `messages`.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';

/**
 * The router takes the first match. The last entry needs `pathMatch: 'full'`, because an empty
 * path is otherwise a prefix of every address.
 */
const routes: Routes = [
  { path: 'company', loadChildren: () => import('../companies/companies.routes').then((m) => m.companyRoutes) },

  {
    path: 'invoice-schedule',
    loadChildren: () => import('../invoice-schedules/invoice-schedule.routes').then((m) => m.invoiceScheduleRoutes),
  },

  {
    path: 'messages',
    loadChildren: () => import('../message-templates/message-templates.routes').then((m) => m.messageTemplateRoutes),
  },

  {
    path: 'surveys',
    loadChildren: () => import('../posts/surveys/designer/designer.routes').then((m) => m.surveyRoutes),
  },
  {
    path: 'questions',
    // Comes from the same file as `surveys` and `scales`, so that file is fetched once for the
    // three paths.
    loadChildren: () => import('../posts/surveys/designer/designer.routes').then((m) => m.questionRoutes),
  },
  {
    path: 'scales',
    loadChildren: () => import('../posts/surveys/designer/designer.routes').then((m) => m.scaleRoutes),
  },

  { path: 'offers', loadChildren: () => import('../offers/offers.routes').then((m) => m.offerRoutes) },

  {
    path: 'documents',
    loadChildren: () => import('../documents/templates/templates.routes').then((m) => m.documentTemplateRoutes),
  },

  {
    path: 'rates',
    loadComponent: () => import('../rates/grid/rate-grid.page').then((m) => m.RateGridComponent),
  },

  { path: '', pathMatch: 'full', redirectTo: 'messages' },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ManageModule {}
