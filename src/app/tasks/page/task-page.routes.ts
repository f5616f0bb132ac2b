import type { Routes } from '@angular/router';

import { TaskEvaluationComponent } from '../checklist/task-evaluation.component';
import { TaskAcknowledgementComponent } from './task-acknowledgement.component';
import { TaskDetailsComponent } from './task-details.page';
import { TaskLabelsComponent } from './task-labels.component';
import { TaskUpdateComponent } from './task-update.component';
import { TaskWorklogComponent } from './task-worklog.component';

/** The tabs of a task's page. Their code is loaded together, so that they also open where the connection is bad. */
export const taskPageRoutes: Routes = [
  {
    path: '',
    component: TaskDetailsComponent,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'tasklog' },
      { path: 'tasklog', component: TaskWorklogComponent },
      { path: 'update', component: TaskUpdateComponent },
      { path: 'labels', component: TaskLabelsComponent },
      { path: 'evaluation', component: TaskEvaluationComponent },
      { path: 'acknowledgement', component: TaskAcknowledgementComponent },
    ],
  },
];
