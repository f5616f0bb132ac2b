import { Component } from '@angular/core';

import { TaskFormComponent } from '../form/task-form.component';

/** The tab "Update". */
@Component({
  selector: 'task-update',
  imports: [TaskFormComponent],
  template: `<task-form />`,
})
export class TaskUpdateComponent {}
