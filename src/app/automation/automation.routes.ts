/*
 * Maps the automation URLs to their pages, with one editor behind three paths. The router takes
 * the first match, so rule/new has to stand before rule/:weId, which would otherwise take "new"
 * for an id.
 */
import type { Route, Routes } from '@angular/router';

import { WorkflowEngineComponent } from './list/rule-list.page';

const editor: Route = {
  loadComponent: () => import('./editor/rule-editor.page').then((m) => m.WorkflowRuleEditor),
};

export const automationRoutes: Routes = [
  { path: '', component: WorkflowEngineComponent },
  { path: 'rule/new', ...editor },
  { path: 'rule/new/:templateId', ...editor },
  { path: 'rule/:weId', ...editor },
  { path: 'catalog', loadComponent: () => import('./catalog.page').then((m) => m.WorkflowEngineCatalogComponent) },
  { path: 'report', loadComponent: () => import('./runs/report.page').then((m) => m.WorkflowEngineReportComponent) },
  {
    path: 'history/:id',
    loadComponent: () => import('./runs/history.page').then((m) => m.WorkflowEngineHistoryComponent),
  },
];
