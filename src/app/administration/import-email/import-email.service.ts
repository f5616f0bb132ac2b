/*
 * Requests the e-mail templates and their metadata, saves templates, and keeps the list that the
 * pages share. Every request body gets the customer's id from the login. A successful save also
 * updates the shared list, so a changed template shows there without another request.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type { ImportEmailMetaData, ImportEmailTemplate } from './import-email.model';

/** Requests for the templates with which the server reads e-mails from other systems. */
@Injectable({ providedIn: 'root' })
export class ImportEmailService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly templates = new LoadedList(() => this.getTemplates());

  getTemplates(): Observable<ImportEmailTemplate[]> {
    // An answer that isn't an array counts as no templates, because callers search and map the
    // result.
    return this.#appServer
      .query<ImportEmailTemplate[]>('/importEmailTemplates/getTemplates/', this.#own({ formatResponse: true }))
      .pipe(map((templates) => (Array.isArray(templates) ? templates : [])));
  }

  getImportEmailMetaData(templateId = 0): Observable<ImportEmailMetaData> {
    return this.#appServer.query('/importEmailTemplates/getImportEmailMetaData/', this.#own({ templateId }));
  }

  /**
   * The list receives the template as it was sent, not the server's answer. A new template has id
   * 0 and replaces no row with another id, so it is missing until the list is loaded again.
   */
  saveTemplateForm({ templateForm }: { templateForm: ImportEmailTemplate }): Observable<unknown> {
    return this.#appServer
      .save(
        '/importEmailTemplates/saveTemplate/',
        this.#own(templateForm),
        templateForm.templateId,
        versionOf(templateForm),
      )
      .pipe(
        tap(() =>
          this.templates.set(
            this.templates
              .rows()
              .map((template) => (template.templateId === templateForm.templateId ? templateForm : template)),
          ),
        ),
      );
  }

  /**
   * The customer's id comes last, so it overrides one that the body already contains.
   */
  #own(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}
