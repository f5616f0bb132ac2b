import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { RouterLink } from '@angular/router';
import { finalize, map, of, switchMap, tap } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { LoadedList } from '../../../core/requests/loaded-list';
import { UploadService } from '../../../core/requests/upload.service';
import { TranslationService } from '../../../core/translation.service';
import { injectMessageDialogs } from '../../../guest-messages/message-dialogs';
import {
  type BackgroundCheck,
  type BackgroundCheckOverallStatus,
  BackgroundCheckStatus,
} from '../../../records/background-check.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { RecordOperationsService } from '../../../records/record-operations.service';
import { shownDate } from '../../../shared/dates/shown-date.model';
import { ShownDatePipe } from '../../../shared/dates/shown-date.pipe';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { EmptyStateComponent } from '../../../shared/page/empty-state.component';
import { NewApplicationComponent } from './new-application.component';

const backgroundResultDialog = lazyDialog(() => import('./background-result.dialog'));

/** The panel with the open stay's applications for a background check. */
@Component({
  selector: 'app-record-background-check',
  imports: [EmptyStateComponent, RouterLink, ListStateComponent, MatButton, NewApplicationComponent, ShownDatePipe],
  templateUrl: './record-background-check.component.html',
  styleUrl: './record-background-check.component.scss',
})
export class RecordBackgroundCheckComponent {
  readonly #dialogs = injectDialogs();
  readonly #messages = injectMessageDialogs();
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #operations = inject(RecordOperationsService);
  readonly #uploads = inject(UploadService);
  protected readonly translate = inject(TranslationService);

  /** Null on a contact's page. */
  protected readonly stayId = this.#openRecord.record()!.stayId;
  protected readonly status = BackgroundCheckStatus;
  protected readonly badges: Record<number, string | undefined> = { 1: 'warning', 2: 'waiting', 3: 'good', 4: 'bad' };

  readonly overall = signal<BackgroundCheckOverallStatus | undefined>(undefined);
  readonly #hasCome = signal(false);
  /** The applications. They are loaded together with the group's status, so that both always match. */
  readonly applicationList = new LoadedList((customerguestinstanceId: number) =>
    this.#operations.getBackgroundChecks(customerguestinstanceId).pipe(
      switchMap((list) => {
        const [first] = list;
        if (!first) return of([]);
        const { backgroundcheckgroupId } = first;
        return this.#operations.checkApplicationStatuses({ customerguestinstanceId, backgroundcheckgroupId }).pipe(
          tap((overall) => this.overall.set(overall)),
          map(() => list),
        );
      }),
      tap(() => this.#hasCome.set(true)),
    ),
  );
  /** Undefined until the applications are loaded. A new application would start a second group before that. */
  protected readonly groupId = computed(() => {
    const first = this.applicationList.rows()[0];
    return this.#hasCome() ? (first?.backgroundcheckgroupId ?? null) : undefined;
  });

  constructor() {
    this.#openRecord.activeRecordData.pipe(takeUntilDestroyed()).subscribe(() => this.getBackgroundCheckApplications());
  }

  getBackgroundCheckApplications(): void {
    if (this.stayId && this.stayId === this.#openRecord.record()?.stayId) this.applicationList.load(this.stayId);
  }

  async cancelApplication({ backgroundcheckId, firstName, lastName }: BackgroundCheck): Promise<void> {
    if (!(await this.#dialogs.confirm({ message: `Cancel the application of ${firstName} ${lastName}?` }))) return;
    const backgroundcheckstatusId = BackgroundCheckStatus.cancelled;
    this.#operations
      .updateApplicationStatus({ backgroundcheckId, backgroundcheckstatusId })
      .pipe(finalize(() => this.getBackgroundCheckApplications()))
      .subscribe({ error: (failure: unknown) => this.#notices.failed(failure) });
  }

  getBackgroundCheckResults(application: BackgroundCheck): void {
    const applicant = `${application.firstName} ${application.lastName}`;
    this.#report(application).subscribe({
      next: (report) => void this.#dialogs.open(backgroundResultDialog, { ...report, applicant }),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  forwardBackgroundCheckPDF(application: BackgroundCheck): void {
    const forwarded = this.#report(application).pipe(
      switchMap(({ pdf, fileName }) =>
        this.#uploads
          .uploadAttachment({ fileData: pdf, fileName, fileType: 'application/pdf' })
          .pipe(map(({ messageAttachmentId }) => ({ messageAttachmentId, fileName, action: 'add' as const }))),
      ),
      this.#openRecord.whileOpen(),
    );
    forwarded.subscribe({
      next: (report) =>
        void this.#messages.write({
          guest: this.#openRecord.activeRecord.data,
          message: '',
          attachments: [report],
          isForwarded: true,
        }),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  /** The report as a file. It has the name of the open record, not of the applicant. */
  #report({ backgroundcheckId, lastModifiedDate }: BackgroundCheck) {
    const { firstName, lastName } = this.#openRecord.activeRecord.data;
    const fileName = `BackgroundCheck_${firstName}_${lastName}_${shownDate(lastModifiedDate, 'sortedDay', 'local')}.pdf`;
    return this.#operations.getBackgroundCheckResults(backgroundcheckId).pipe(
      this.#openRecord.whileOpen(),
      map(({ pdf }) => ({ pdf, fileName })),
    );
  }
}
