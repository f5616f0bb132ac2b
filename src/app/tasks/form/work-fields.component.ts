import { Component, computed, inject, input } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { isForDepartment } from '../../posts/surveys/survey.model';
import { ColorFieldComponent } from '../../shared/fields/color-field.component';
import { controlEvents } from '../../shared/fields/field';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import type { PlanningLists } from './planning-lists';

type Controls = Record<'departmentId' | 'tasksurveyId', FormControl<number | null>> & {
  colorvalue: FormControl<string | null>;
};

/** The fields for the type of work of a task or a template: the department, the checklist and the color. */
@Component({
  selector: 'app-work-fields',
  imports: [ColorFieldComponent, SelectFieldComponent],
  host: { class: 'field-row' },
  template: `
    <app-select-field label="Department" [control]="controls().departmentId" [options]="lists().departments" />
    <app-select-field
      none="--"
      label="Checklist"
      [madeIn]="makesChecklists ? 'make one of the type &quot;Task Checklist&quot; under Manage, Surveys' : ''"
      optionValue="questionSurveyId"
      optionText="surveyName"
      [control]="controls().tasksurveyId"
      [options]="checklists()"
    />
    <app-color-field label="Color Code" [control]="controls().colorvalue" />
  `,
})
export class WorkFieldsComponent {
  protected readonly makesChecklists = inject(LoginService).may('manage');

  readonly controls = input.required<Controls>();
  readonly lists = input.required<PlanningLists>();

  readonly #department = controlEvents(computed(() => this.controls().departmentId));
  /**
   * The checklists of the chosen department. The chosen checklist is always included, so that it isn't lost when the department
   * changes.
   */
  protected readonly checklists = computed(() => {
    const all = this.lists().checklists;
    return withRows(all, () => {
      this.#department();
      const [department, chosen] = [this.controls().departmentId.value, this.controls().tasksurveyId.value];
      if (department === null) return all.rows();
      return all.rows().filter((survey) => survey.questionSurveyId === chosen || isForDepartment(survey, department));
    });
  });
}
