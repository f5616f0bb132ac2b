import { Component } from '@angular/core';

import { PageComponent } from '../../shared/page/page.component';
import { RoomFormComponent } from './room-form.component';

/** A page that contains only the form for a room. */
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
