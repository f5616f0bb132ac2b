/*
 * Fetches and stores the customer's task templates, and keeps the lists of choices that forms
 * need. Each `LoadedList` wraps a request, which runs when the list is told to load; `get` does
 * this for the templates, whose rows are then read through `templates`. Replies with templates
 * pass through `prepared`, which sorts their people into responsible users and other members.
 * Requests for templates and surveys carry the customer's id from the login.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { type QuestionSurvey, SurveyType } from '../posts/surveys/survey.model';
import type { TaskDueAnchor, TaskReminderAnchor, TaskTemplate, TaskTimeframe } from './task-template.model';
import { isResponsible, type TaskMemberRef, type TaskUser } from './task.model';

interface SavedTemplate {
  tasktemplateId: number;
  schedule?: { taskScheduleId: number };
}

/** Loads and saves the customer's task templates, and loads the choices for the forms of tasks and templates. */
@Injectable({ providedIn: 'root' })
export class TaskTemplateService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly templateList = new LoadedList(() => this.getObservable());
  readonly taskSurveys = new LoadedList(() => this.getTaskSurveys(SurveyType.checklist));
  readonly taskTimeframe = new LoadedList(() => this.#appServer.getURL<TaskTimeframe[]>('/taskTemplate/getTimeframe'));
  readonly taskDueAfter = new LoadedList(() =>
    this.#appServer.getURL<TaskDueAnchor[]>('/taskTemplate/getTaskDynamicRelation'),
  );
  readonly taskReminderBefore = new LoadedList(() =>
    this.#appServer.getURL<TaskReminderAnchor[]>('/taskTemplate/getTaskReminderRelation'),
  );

  readonly dateTypes = new LoadedList(() => this.#appServer.getURL<unknown[]>('/dateTypes/'));

  /** The task templates. This is a signal, so templates follow its changes. */
  get templates(): TaskTemplate[] {
    return this.templateList.rows();
  }

  get(): void {
    this.templateList.load();
  }

  /** Loads all task templates, or only the one with this id. */
  getObservable(id?: number): Observable<TaskTemplate[]> {
    // For customer 4, the path is `/taskTemplates/4/` without an id and `/taskTemplates/4/9` for
    // template 9. The reply is treated as an array in both cases.
    return this.#appServer
      .getURL<TaskTemplate[]>(`/taskTemplates/${this.#customerId}/${id ?? ''}`)
      .pipe(map((templates) => templates.map(prepared)));
  }

  add(template: Partial<TaskTemplate>): Observable<SavedTemplate> {
    // The customer's id comes after the spread, so it wins over one that the template may carry.
    // `edit` relies on the same order.
    return this.#appServer.post('/taskTemplate/', { ...template, customerId: this.#customerId });
  }

  edit(template: Partial<TaskTemplate>): Observable<SavedTemplate> {
    // The version is taken from the template that the caller passed, not from the copy with the
    // customer's id. So callers should pass on what they loaded and not rebuild it from single
    // fields.
    return this.#appServer.update(
      '/taskTemplate/edit',
      { ...template, customerId: this.#customerId },
      versionOf(template),
    );
  }

  /** Loads the default task template. The reply contains `err` if there is none. */
  getDefaultTaskTemplate(): Observable<{ err?: unknown }> {
    return this.#appServer.query('/taskTemplate/getDefaultTaskTemplate', { customerId: this.#customerId });
  }

  saveTaskTemplateOrder(taskTemplates: readonly TaskTemplate[]): Observable<{ status: number; message: string }> {
    return this.#appServer.updateBeside(
      '/taskTemplate/saveTaskTemplateOrder',
      {
        taskTemplates,
        customerId: this.#customerId,
      },
      versionOf(taskTemplates),
    );
  }

  getDateTypes(): void {
    // Unlike `get`, which calls `load`, this goes through `loadOnce`, so forms can call it
    // whenever they open.
    this.dateTypes.loadOnce();
  }

  getTaskSurveys(type: number): Observable<QuestionSurvey[]> {
    return this.#appServer.getURL(`/management/getSurveysByType/?customerId=${this.#customerId}&type=${type}`);
  }

  /**
   * A getter, because this service lives as long as the app: the id is read from the login at each
   * request and not fixed at creation.
   */
  get #customerId(): number {
    return this.#login.user.customerId;
  }
}

/**
 * Returns a copy in which both lists of members are derived from `fullUsers`, replacing what the
 * reply held there. Each person lands in exactly one of them, and without `fullUsers` both are
 * empty. A missing department becomes 0.
 */
function prepared(template: TaskTemplate): TaskTemplate {
  const people = template.fullUsers ?? [];
  return {
    ...template,
    departmentId: template.departmentId || 0,
    userRespIds: people.filter(isResponsible).map(memberOf),
    userMemberIds: people.filter((user) => !isResponsible(user)).map(memberOf),
  };
}

/**
 * A member is a tag only if it has no user id: `{ tagId: 5 }` becomes id 5 of type "tag", but `{
 * userId: 8, tagId: 5 }` becomes id 8 of type "user". With neither, the result is a user whose id
 * is `null`.
 */
const memberOf = ({ userId = null, tagId, loggedinuser }: TaskUser): TaskMemberRef =>
  tagId && !userId ? { id: tagId, type: 'tag' } : { id: userId, type: 'user', loggedinuser };
