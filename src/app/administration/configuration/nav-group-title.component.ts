/*
 * Shows a group's title as text and swaps it for an input while the edit flag is set. The field
 * editor takes its row from the group input, stores the new title through the config service, then
 * shows a notice and tells the parent. Groups without an id, such as the "Ungrouped" one that
 * shownNavGroups adds, get no rename button and so stay plain text.
 */
import { afterRenderEffect, Component, type ElementRef, inject, input, output, signal, viewChild } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { FinishedDirective } from '../../shared/fields/finished.directive';
import { required } from '../../shared/forms/controls';
import { shownRow } from '../../shared/forms/edited-row';
import { FieldEditor } from '../../shared/forms/field-editor';
import { UnsavedEntryComponent } from '../../shared/forms/unsaved-entry.component';
import { buttonParts } from '../../shared/page/button-parts';
import { AdminConfigService } from './admin-config.service';
import type { ShownNavGroup } from './nav-groups';

/** The title of a navigation group. A click opens a field to change it. */
@Component({
  selector: 'app-nav-group-title',
  imports: [buttonParts, FinishedDirective, MatInputModule, ReactiveFormsModule, UnsavedEntryComponent],
  template: `
    @if (isEdited()) {
      <mat-form-field>
        <input
          #titleBox
          matInput
          autocomplete="off"
          placeholder="Edit Group Title"
          aria-label="Edit Group Title"
          [formControl]="form.controls.navGroupTitle"
          (finished)="editor.leave()"
        />
      </mat-form-field>
    } @else {
      <strong>{{ form.controls.navGroupTitle.value }}</strong>
    }
    @if (group().navGroupId) {
      <button
        type="button"
        matIconButton
        [attr.aria-label]="'Rename ' + group().navGroupTitle"
        [attr.aria-pressed]="isEdited()"
        (click)="isEdited.set(!isEdited())"
      >
        <mat-icon [svgIcon]="isEdited() ? 'check' : 'edit'" />
      </button>
    }
    <app-unsaved-entry [editor]="editor" />
  `,
  styles: `
    :host {
      display: contents;
    }
    strong {
      font-weight: 600;
    }
    mat-form-field {
      min-width: 0;
    }
  `,
})
export class NavGroupTitleComponent {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);

  readonly group = input.required<ShownNavGroup>();
  /** Loads the newest version of the groups. */
  readonly newest = input.required<() => Observable<ShownNavGroup[]>>();
  readonly renamed = output();

  /**
   * Only the button changes this flag. Clearing it removes the input but not the form control, so
   * the text shown afterwards is the control's current value, saved or not.
   */
  protected readonly isEdited = signal(false);
  /**
   * Undefined while the title is shown as text, because the input exists only in the edited branch
   * of the template.
   */
  protected readonly titleBox = viewChild<ElementRef<HTMLInputElement>>('titleBox');
  protected readonly form = new FormGroup({ navGroupTitle: required() });
  protected readonly editor = new FieldEditor({
    form: this.form,
    // A function, because a required input can't be read yet while fields are initialised. The
    // same holds for newest()() below: the first call reads the input, the second calls the loader
    // it holds.
    captions: () => ({ navGroupTitle: this.group().navGroupTitle }),
    ...shownRow<ShownNavGroup>(this.group, 'navGroupId', () => this.newest()()),
    // The title comes after the spread, so the typed one wins over the stored one while the other
    // fields go back as they were.
    save: ({ navGroupTitle }, stored) => this.#config.updateNavGroup({ ...stored!, navGroupTitle: navGroupTitle! }),
    saved: () => {
      void this.#notices.show('Group Title Update');
      this.renamed.emit();
    },
  });

  constructor() {
    // Opening the field renders the input, which changes titleBox and runs this effect. The old
    // title is then selected, so typing replaces it. On closing, titleBox is undefined and nothing
    // happens.
    afterRenderEffect(() => this.titleBox()?.nativeElement.select());
  }
}
