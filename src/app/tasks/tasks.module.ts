/*
 * Maps the addresses below the task area to their pages. The board is part of this module, while
 * the forms, the template pages and the page of one task are loaded when their route is opened.
 * The page of one task also has to pass a check by the server.
 */
import { Component, inject, NgModule } from '@angular/core';
import { type CanActivateFn, RouterModule, type Routes } from '@angular/router';

import { AppServerService } from '../core/requests/app-server.service';
import { serverAdmits } from '../core/routing/access-guards';
import { LoginService } from '../core/session/login.service';
import { PageComponent } from '../shared/page/page.component';
import { TaskManagerComponent } from './task-manager.page';

/**
 * Asks the server whether this customer may open the task in the address. The message and the
 * board's address are handed over for a refusal.
 */
const TaskAccessGuard: CanActivateFn = (route) => {
  const { customerId } = inject(LoginService).user;
  return serverAdmits(
    inject(AppServerService).admission<unknown>('/checkTaskCustomer/', { taskId: route.params['taskId'], customerId }),
    'You do not have access to this task',
    '/main/task/manager',
  );
};

/** An empty page. Its address is reserved, but no link leads to it. */
@Component({
  selector: 'app-task-scheduling-root',
  imports: [PageComponent],
  template: '<app-page heading="Task Schedule"><p>task-scheduling-root works!</p></app-page>',
})
class TaskSchedulingRootComponent {}

const templateForm = {
  loadComponent: () => import('./templates/task-template-form.page').then((m) => m.TaskTemplateFormComponent),
};

/**
 * The router takes the first match, so the fixed words must stand before the parameters. With
 * `:taskId` first, 'new' would be taken for a task id.
 */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'manager' },
  { path: 'manager', component: TaskManagerComponent },
  {
    path: 'new',
    loadComponent: () => import('./form/task-new.page').then((m) => m.TaskNewComponent),
  },
  {
    path: 'template',
    children: [
      {
        path: '',
        loadComponent: () => import('./templates/task-templates.page').then((m) => m.TaskTemplatesComponent),
      },
      { path: 'new', ...templateForm },
      { path: ':templateId', ...templateForm },
    ],
  },
  { path: 'schedule', component: TaskSchedulingRootComponent },
  {
    path: ':taskId',
    canActivate: [TaskAccessGuard],
    loadChildren: () => import('./page/task-page.routes').then((m) => m.taskPageRoutes),
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class TasksModule {}
