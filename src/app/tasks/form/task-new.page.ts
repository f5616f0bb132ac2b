import { afterNextRender, Component, ElementRef, inject, input, numberAttribute } from '@angular/core';

import { DataShareService } from '../../core/data-share.service';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { PageComponent } from '../../shared/page/page.component';
import { TaskFormComponent } from './task-form.component';

/** A new task: empty, or about what another area has handed over. */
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
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const isNarrow = injectNarrowScreen();
    afterNextRender(() => {
      // Where it is known whom or what the task is about, what is wrong there comes next. A phone would bring up its keyboard.
      if (isNarrow() || !(this.exLink || this.room())) return;
      // Once the frame has turned to the page's top.
      setTimeout(() => nativeElement.querySelector('textarea')?.focus());
    });
  }
}
