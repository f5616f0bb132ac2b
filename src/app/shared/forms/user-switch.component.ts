/*
 * Binds one setting of the signed-in user to a slide toggle. The stored value comes in through
 * `entry` and is turned into a boolean for the control; a change of the toggle calls `leave()` on
 * the editor, whose `save` passes the new boolean to the config service.
 */
import { booleanAttribute, Component, inject, input } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import type { UserConfigEntry } from '../../core/session/session.model';
import { isOn } from '../../core/stored-values.model';
import { UserConfigService } from '../../core/user-config.service';
import { preset } from './controls';
import { FieldEditor } from './field-editor';
import { UnsavedEntryComponent } from './unsaved-entry.component';

/** A switch for a setting of the signed-in user. It saves itself on every change. */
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
  /** Whether the switch is at the end of its line, after the text. */
  readonly line = input(false, { transform: booleanAttribute });
  protected readonly isOn = preset(false);
  /**
   * Has to stay below `entry` and `isOn`: fields are set from top to bottom, and both are read
   * while the editor is built.
   */
  protected readonly editor = new FieldEditor({
    form: new FormGroup({ isOn: this.isOn }),
    // The bare `isOn` is the imported function, not the control of the same name.
    values: ({ userConfigValue }: UserConfigEntry) => ({ isOn: isOn(userConfigValue) }),
    shown: this.entry,
    save: (values) => this.#config.saveSetting(this.entry(), values.isOn),
  });
}
