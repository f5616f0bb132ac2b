import { booleanAttribute, Component, inject, input, untracked } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { of } from 'rxjs';

import type { UserConfigEntry } from '../../core/session.model';
import { isOn } from '../../core/stored-values.model';
import { UserConfigService } from '../../core/user-config.service';
import { preset } from './controls';
import { Editor } from './editor';
import { UnsavedEntryComponent } from './unsaved-entry.component';

/** One of the signed-in user's own switches, saved as it is moved. */
@Component({
  selector: 'app-user-switch',
  imports: [MatSlideToggle, ReactiveFormsModule, UnsavedEntryComponent],
  template: `
    <mat-slide-toggle
      [class.line]="line()"
      [title]="entry().userConfigDesc"
      [formControl]="isOn"
      (change)="editor.leave()"
    >
      <ng-content />
    </mat-slide-toggle>
    <app-unsaved-entry [editor]="editor" />
  `,
  styles: ':host { display: grid; }',
})
export class UserSwitchComponent {
  readonly #config = inject(UserConfigService);

  readonly entry = input.required<UserConfigEntry>();
  /** The switch stands at the end of the line. */
  readonly line = input(false, { transform: booleanAttribute });
  protected readonly isOn = preset(false);
  protected readonly editor = new Editor({
    form: new FormGroup({ isOn: this.isOn }),
    values: ({ userConfigValue }: UserConfigEntry) => ({ isOn: isOn(userConfigValue) }),
    shown: this.entry,
    // Its request holds nothing but the new position.
    load: () => untracked(() => of(this.entry())),
    save: (values) => this.#config.saveSetting(this.entry(), values.isOn),
  });
}
