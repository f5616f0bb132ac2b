/*
 * Creates or edits a scale with its levels. The editor fills the form from the newest stored
 * scale, blocks saving while two levels share a value, and passes the result to the service. After
 * saving, a new scale moves on to its own address, while an edited one is taken over into the open
 * form. The rules for adding, removing and checking levels are in `ScaleLevels`, which is part of
 * the form.
 */
import { Component, computed, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { preset, required } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { injectLeaveIfMissing } from '../../../shared/forms/leave-if-missing';
import { filledIn } from '../../../shared/forms/sent-values';
import { orderParts } from '../../../shared/lists/orderable';
import type { ResponseScale } from '../survey.model';
import { SurveyService } from '../survey.service';
import { levelValues, ScaleLevels } from './scale-levels';

/** The form of a scale and its levels. */
@Component({
  selector: 'scale-form',
  imports: [formParts, orderParts],
  templateUrl: './scale-form.page.html',
  styleUrl: './scale-form.page.scss',
})
export class ScaleFormComponent {
  readonly #leaveIfMissing = injectLeaveIfMissing('That Scale is not available', '/main/manage/scales');
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #surveys = inject(SurveyService);

  /**
   * Either the id as text or "new", for which nothing is loaded.
   */
  readonly scaleId = input.required<string>();

  protected readonly levels = new ScaleLevels();
  protected readonly form = new FormGroup({
    scaleName: required(),
    lowRating: required<number>(),
    alertStaff: preset(false),
    scaleList: this.levels,
  });
  protected readonly editor = new Editor({
    form: this.form,
    values: (scale: ResponseScale) => ({ ...scale, scaleList: scale.scaleList.map(levelValues) }),
    load: () => (this.scaleId() === 'new' ? undefined : this.#find()),
    problem: () => (this.#hasRepeats() ? 'Each response needs a different value' : ''),
    // The empty fields of each level are handled separately from those of the scale. Spreading
    // `stored` first keeps what has no control here, such as the scale's id, and `active` is set
    // only for a new scale.
    save: (values, stored) => {
      const scale = { ...filledIn(values), scaleList: values.scaleList.map(filledIn) };
      return stored
        ? this.#surveys.editScale({ ...stored, ...scale })
        : this.#surveys.addScale({ ...scale, active: true });
    },
    saved: (scale) => this.#show(scale),
  });
  /** The error text of each level. An empty level shows none until the user has visited it. */
  protected readonly checks = computed(() => {
    // `value` and `dirty` of a control aren't signals, so this read is what makes the error texts
    // follow the input.
    this.editor.events();
    return this.levels.rows().map((level) => {
      const { value, dirty } = level.controls.response;
      return value || dirty ? this.levels.check(level) : '';
    });
  });

  #hasRepeats(): boolean {
    // `check` also returns a text for an empty level. Without the test of the value, a missing
    // response would be reported as a repeated one.
    return this.levels.controls.some((level) => level.controls.response.value && this.levels.check(level));
  }

  #find(): Observable<ResponseScale | undefined> {
    return this.#surveys.findScale(Number(this.scaleId())).pipe(this.#leaveIfMissing);
  }

  #show(scale: ResponseScale): void {
    const isNew = this.scaleId() === 'new';
    void this.#notices.show(isNew ? 'Scale Added' : 'Scale Edited');
    // Replacing the address keeps the empty form for a new scale out of the browser's history, so
    // going back doesn't return to it.
    if (isNew) void this.#router.navigate(['/main/manage/scales', scale.scaleId], { replaceUrl: true });
    // New levels have got their ids from the server, so the form takes over the saved scale.
    else this.editor.learn(scale);
  }
}
