import { Component } from '@angular/core';

import { TaskFormComponent } from '../form/task-form.component';

/** The tab "Update" of a task. */
@Component({
  selector: 'task-update',
  imports: [TaskFormComponent],
  template: `<task-form />`,
})
export class TaskUpdateComponent {}
