import { computed, inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type {
  CustomerQuestion,
  QuestionsInfo,
  QuestionSurvey,
  ResponseScale,
  SurveyQuestionGroup,
} from './survey.model';

type Info = Partial<QuestionsInfo>;

/** Loads and saves the customer's surveys with their questions, scales and groups. */
@Injectable({ providedIn: 'root' })
export class SurveyService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  /** The reply with all questions and scales, as a list with one row. */
  readonly #info = new LoadedList(() => this.#askForInfo().pipe(map((reply) => [reply])));

  readonly questionList = withRows(
    this.#info,
    computed(() => this.#info.rows()[0]?.questions ?? []),
  );
  readonly questionTypes = withRows(
    this.#info,
    computed(() => this.#info.rows()[0]?.questionTypes ?? []),
  );
  readonly scaleDetails = withRows(
    this.#info,
    computed(() => this.#info.rows()[0]?.scaleDetails ?? []),
  );
  readonly surveyList = new LoadedList(() => this.#askForSurveys());
  readonly surveyQuestionGroups = new LoadedList(() =>
    this.#appServer.getURL<SurveyQuestionGroup[]>(`/surveys/getGroups/?customerId=${this.#login.user.customerId}`),
  );

  /** Loads the questions and scales, unless they are already loaded. */
  getQuestionsInfo(): void {
    if (!this.questionList.rows().length) this.#info.load();
  }

  /** Loads the newest questions and scales. Until the answer arrives, those that are already loaded stay. */
  renewQuestionsInfo(): void {
    this.#info.renew();
    this.getQuestionsInfo();
  }

  getSurveys(): void {
    this.surveyList.load();
  }

  getGroups(): void {
    this.surveyQuestionGroups.load();
  }

  // Forms load the newest version, because the lists may be as old as the session.

  findQuestion(id: number): Observable<CustomerQuestion | undefined> {
    return this.#newestInfo().pipe(
      map(({ questions }) => questions?.find((question) => question.customerquestionId === id)),
    );
  }

  findScale(id: number): Observable<ResponseScale | undefined> {
    return this.#newestInfo().pipe(map(({ scaleDetails }) => scaleDetails?.find(({ scaleId }) => scaleId === id)));
  }

  findSurvey(id: number): Observable<QuestionSurvey | undefined> {
    return this.#askForSurveys().pipe(
      map((surveys) => surveys.find(({ questionSurveyId }) => questionSurveyId === id)),
    );
  }

  addQuestion(question: Partial<CustomerQuestion>): Observable<CustomerQuestion> {
    return this.#add<CustomerQuestion>('/management/addQuestion/', question).pipe(
      tap((added) => this.#change(({ questions = [] }) => ({ questions: [...questions, added] }))),
    );
  }

  /** Saves a question and reloads the list, because only the server knows which label the question now has. */
  editQuestion(question: CustomerQuestion): Observable<unknown> {
    return this.#appServer
      .update('/management/editQuestion/', question, versionOf(question))
      .pipe(tap(() => this.#info.load()));
  }

  /** @public No page asks for this. */
  sortQuestion(order: { IdList: number[] }): Observable<unknown> {
    return this.#appServer.update('/management/sortQuestions/', order, undefined);
  }

  addScale(scale: Omit<ResponseScale, 'scaleId'>): Observable<ResponseScale> {
    return this.#add<ResponseScale>('/management/addScale/', scale).pipe(
      tap((added) => this.#change(({ scaleDetails = [] }) => ({ scaleDetails: [...scaleDetails, added] }))),
    );
  }

  /**
   * Saves a scale, and emits it with the ids of its new levels. The reply has an entry for the scale, followed by one for each
   * level.
   */
  editScale(scale: ResponseScale): Observable<ResponseScale> {
    return this.#appServer
      .post<{ insertId?: number; affectedRows?: number }[]>('/management/editScale/', {
        ...scale,
        asOf: versionOf(scale),
      })
      .pipe(
        map((results) => ({
          ...scale,
          scaleList: scale.scaleList.map((level, place) => ({
            ...level,
            refResponseId: results[place + 1]?.insertId || level.refResponseId,
          })),
        })),
        tap((edited) =>
          this.#change(({ scaleDetails }) => ({
            scaleDetails: scaleDetails?.map((detail) => (detail.scaleId === edited.scaleId ? edited : detail)),
          })),
        ),
      );
  }

  /** Creates a survey, and emits its id. */
  addSurvey(survey: Partial<QuestionSurvey>): Observable<number | undefined> {
    return this.#add<{ questionSurveyId: number }[]>('/management/addSurvey/', survey).pipe(
      map((reply) => reply.at(-1)?.questionSurveyId),
    );
  }

  editSurvey(survey: QuestionSurvey): Observable<unknown> {
    return this.#appServer.update('/management/editSurvey/', survey, versionOf(survey));
  }

  updateDefault({ questionSurveyId, questionSurveyTypeId }: QuestionSurvey): Observable<unknown> {
    const marked = (survey: QuestionSurvey) =>
      survey.questionSurveyTypeId === questionSurveyTypeId
        ? { ...survey, defaultSurvey: survey.questionSurveyId === questionSurveyId ? 1 : null }
        : survey;
    const request = { questionSurveyId, questionSurveyTypeId, customerId: this.#login.user.customerId };
    return this.#appServer
      .update('/management/updateDefaultSurvey/', request, undefined)
      .pipe(tap(() => this.surveyList.set(this.surveyList.rows().map(marked))));
  }

  addGroup(groupName: string): Observable<unknown> {
    const groups = this.surveyQuestionGroups;
    const { customerId } = this.#login.user;
    return this.#add<{ insertId: number }>('/surveys/addGroup/', { groupName }).pipe(
      tap(({ insertId }) => groups.set([...groups.rows(), { surveyQuestionGroupId: insertId, groupName, customerId }])),
    );
  }

  editGroup(group: SurveyQuestionGroup): Observable<unknown> {
    const groups = this.surveyQuestionGroups;
    const renamed = (stored: SurveyQuestionGroup) =>
      stored.surveyQuestionGroupId === group.surveyQuestionGroupId ? group : stored;
    return this.#appServer
      .update('/surveys/editGroup/', group, versionOf(group))
      .pipe(tap(() => groups.set(groups.rows().map(renamed))));
  }

  /** @public No page asks for this. */
  getGuestStatuses(): Observable<object[]> {
    return this.#appServer.getURL('/management/getGuestStatuses');
  }

  #askForInfo(): Observable<Info> {
    return this.#appServer.getURL(`/management/getQuestionsInfo/?customerId=${this.#login.user.customerId}`);
  }

  #newestInfo(): Observable<Info> {
    return this.#askForInfo().pipe(tap((info) => this.#change(() => info)));
  }

  #askForSurveys(): Observable<QuestionSurvey[]> {
    return this.#appServer.getURL(`/management/getSurveys?customerId=${this.#login.user.customerId}`);
  }

  #add<Reply>(path: string, record: object): Observable<Reply> {
    return this.#appServer.post(path, { ...record, customerId: this.#login.user.customerId });
  }

  /** Changes the loaded lists. It does nothing if they aren't loaded. */
  #change(change: (info: Info) => Info): void {
    this.#info.set(this.#info.rows().map((info) => ({ ...info, ...change(info) })));
  }
}
