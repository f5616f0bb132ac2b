/*
 * Shows one text field with its own save button. With a group it renames that group, and without
 * one it adds a new group. The editor holds the stored row, and whether there is one decides which
 * request is sent.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { required } from '../../../shared/forms/controls';
import { shownRow } from '../../../shared/forms/edited-row';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import type { SurveyQuestionGroup } from '../survey.model';
import { SurveyService } from '../survey.service';

/** The field for the name of a group. It can also add a group. */
@Component({
  selector: 'app-question-group-name',
  imports: [formParts],
  template: `
    <app-text-field
      [label]="group() ? 'Group Name' : 'New Group Name'"
      [control]="form.controls.groupName"
      (keydown.enter)="editor.changed() && editor.save()"
    >
      <app-own-save fieldEnd [label]="group() ? 'Edit' : 'Add'" [editor]="editor" />
    </app-text-field>
    <app-clash [editor]="editor" />
  `,
})
export class QuestionGroupNameComponent {
  readonly #notices = inject(NoticeService);
  readonly #surveys = inject(SurveyService);

  /**
   * If this is missing, the field is the one for a new group. The label, the button and the notice
   * depend on it too.
   */
  readonly group = input<SurveyQuestionGroup>();
  protected readonly form = new FormGroup({ groupName: required() });
  protected readonly editor = new Editor({
    form: this.form,
    ...shownRow(this.group, 'surveyQuestionGroupId', () => this.#surveys.surveyQuestionGroups.newest()),
    // The stored group is spread first, so an edit sends its other fields back unchanged and
    // replaces only the name.
    save: ({ groupName }, stored): Observable<unknown> =>
      stored ? this.#surveys.editGroup({ ...stored, groupName: groupName! }) : this.#surveys.addGroup(groupName!),
    next: () => ({}),
    saved: () => void this.#notices.show(this.group() ? 'Survey Question Group edited' : 'Survey Question Group added'),
  });
}
