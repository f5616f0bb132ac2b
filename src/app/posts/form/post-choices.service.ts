/*
 * Gathers the option lists that the post form offers and finds labels and questions by their id.
 * The constructor starts the requests, except the one for users: they depend on the customers
 * chosen in the form, so the form has to call `userList.load` itself. The questions are derived
 * from two lists of `SurveyService`, and the two lookups search whatever rows have arrived so far.
 */
import { computed, inject, Injectable } from '@angular/core';
import { map } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import type { Department } from '../../core/users.service';
import { ServicesService } from '../../guest-services/services.service';
import { type Label, LabelValueType } from '../../labels/label.model';
import type { AudienceUser } from '../post.model';
import { quickAnswerTypes } from '../surveys/survey.model';
import { SurveyService } from '../surveys/survey.service';

/** Loads the choices of the post form. Each form has its own instance, so the choices are up to date. */
@Injectable()
export class PostChoicesService {
  readonly #appServer = inject(AppServerService);
  readonly #surveys = inject(SurveyService);
  readonly customerId = inject(LoginService).user.customerId;

  readonly customerList = new LoadedList(() =>
    this.#appServer
      .getURL<{ customerId: number; customerName: string }[]>('/customer/')
      .pipe(map((all) => all.filter(({ customerId }) => customerId !== this.customerId))),
  );
  /**
   * If no ids are given, the user's own customer is asked for, instead of an empty list. Otherwise
   * the ids are sent as they are: with [5, 8], the own customer appears only in `loginCustomerId`.
   */
  readonly userList = new LoadedList((customerIds: number[]) =>
    this.#appServer.query<AudienceUser[]>('/employee/getUserListByCustomerIds', {
      customerId: customerIds.length ? customerIds : [this.customerId],
      loginCustomerId: this.customerId,
    }),
  );
  readonly departments = new LoadedList(() =>
    this.#appServer.query<Department[]>('/employee/getDepartments/', { customerId: this.customerId }),
  );
  readonly labels = new LoadedList(() =>
    this.#appServer
      .getURL<Label[]>(`/management/getAllLabelsForCustomer?customerId=${this.customerId}&tagTypeId=3`)
      .pipe(
        map((all) =>
          all.filter(({ tagValueTypeId: type }) => type === LabelValueType.yesNo || type === LabelValueType.list),
        ),
      ),
  );
  /**
   * Because the rows are computed, the answers of a question appear as soon as its scale is there,
   * whichever of the two lists arrives first. Until then `responses` is empty. The id is copied to
   * the spelling `customerQuestionId`, which `findQuestion` and the rows of the form use.
   */
  readonly questions = withRows(
    this.#surveys.questionList,
    computed(() =>
      this.#surveys.questionList
        .rows()
        .filter(({ refQuestionTypeId }) => quickAnswerTypes.includes(refQuestionTypeId))
        .map((question) => ({
          ...question,
          customerQuestionId: question.customerquestionId,
          responses:
            this.#surveys.scaleDetails.rows().find(({ scaleId }) => scaleId === question.responseScaleId)?.scaleList ??
            [],
        })),
    ),
  );
  readonly surveys = this.#surveys.surveyList;
  readonly services = inject(ServicesService).items;

  constructor() {
    for (const list of [this.customerList, this.departments, this.labels, this.surveys, this.services]) list.load();
    this.#surveys.getQuestionsInfo();
  }

  /**
   * Returns undefined for an id that isn't in the rows, for example while they are loading. The
   * form spreads the result into an object, where undefined adds nothing.
   */
  findLabel(id: number | null | undefined) {
    return this.labels.rows().find(({ tagId }) => tagId === id);
  }

  findQuestion(id: number | null | undefined) {
    return this.questions.rows().find(({ customerQuestionId }) => customerQuestionId === id);
  }
}
