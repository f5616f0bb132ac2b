import { Component } from '@angular/core';

import { PageComponent } from '../../shared/page/page.component';
import { RoomFormComponent } from './room-form.component';

/** The form of a room as a page by itself. */
@Component({
  selector: 'app-room-form-page',
  imports: [PageComponent, RoomFormComponent],
  template: `
    <app-page [heading]="form.heading()" [loading]="form.editor.loading()">
      <room-form #form />
    </app-page>
  `,
})
export class RoomFormPageComponent {}
