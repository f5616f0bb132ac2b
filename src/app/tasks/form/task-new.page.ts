import { Component, inject, input, numberAttribute } from '@angular/core';

import { DataShareService } from '../../core/data-share.service';
import { PageComponent } from '../../shared/page/page.component';
import { TaskFormComponent } from './task-form.component';

/** The page for a new task. It can be opened from other areas with stays, rooms or a request filled in. */
@Component({
  selector: 'task-new',
  imports: [PageComponent, TaskFormComponent],
  template: `<app-page heading="New Task"><task-form [isNew]="true" [exLink]="exLink" [room]="room()" /></app-page>`,
})
export class TaskNewComponent {
  readonly #share = inject(DataShareService);

  readonly room = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });
  readonly exLink = this.#share.data.exLink;

  constructor() {
    this.#share.data = {};
  }
}
