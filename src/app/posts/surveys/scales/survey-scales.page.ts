/*
 * Shows each scale with its active answers in one column. The list reads the service's shared
 * scales, so a scale that was added or edited through the service appears without another request.
 */
import { Component, inject } from '@angular/core';

import { listParts } from '../../../shared/lists/list-parts';
import { ListView } from '../../../shared/lists/list-view';
import type { ResponseScale } from '../survey.model';
import { SurveyService } from '../survey.service';

/** The list of scales. A scale contains the possible answers of a question. */
@Component({
  selector: 'app-survey-scales',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Scales"
      what="scales"
      icon="linear_scale"
      emptyText="A scale is a list of answers, for example from Poor to Excellent, or Yes and No."
      [list]="list"
    >
      <a pageActions matButton routerLink="/main/manage/questions">Questions</a>
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />New Scale</a>
      <a whenEmpty matButton="tonal" routerLink="new">Make the first scale</a>
      <app-table [list]="list">
        <thead>
          <tr>
            <th sortBy="scaleName">Name</th>
            <th>Responses</th>
          </tr>
        </thead>
        <tbody>
          @for (scale of list.shown(); track scale.scaleId) {
            <tr>
              <td>
                <a class="opens" [routerLink]="[scale.scaleId]">{{ scale.scaleName }}</a>
              </td>
              <td>{{ responses(scale) }}</td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class SurveyScalesComponent {
  protected readonly list = new ListView(inject(SurveyService).scaleDetails);

  constructor() {
    // The scales arrive in the same reply as the questions, so this call fills the list. It sends
    // no request if the service already has questions.
    inject(SurveyService).getQuestionsInfo();
  }

  /**
   * An inactive level yields an empty array, which `flatMap` drops, so no stray separator remains.
   * Poor, an inactive Fair and Good give "Poor · Good". A scale without active levels gives an
   * empty text.
   */
  protected responses({ scaleList }: ResponseScale): string {
    return scaleList.flatMap(({ active, responseDescription }) => (active ? responseDescription : [])).join(' · ');
  }
}
