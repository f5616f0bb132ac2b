import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { NoticeService } from '../core/notices/notice.service';
import { sendNow } from '../core/send-now';
import { versionOf } from '../core/version.model';
import type { BackgroundCheck, BackgroundCheckOverallStatus } from './background-check.model';
import type { RecordData } from './open-record.model';
import { recordAddresses, type StaySetting, staySettingNames } from './record-addresses.model';
import type { GuestInstanceType } from './record.model';

/** A note on the journey of a stay, a contact or a room. */
export interface JourneyNote {
  guestId?: number | null;
  guestMasterId?: number | null;
  customerTabletId?: number;
  comment: string;
  subject: string;
  /** The name of an uploaded file. */
  file?: string | null;
}

export interface EmailImport {
  /** Of an .eml file "gmail", of an .msg file "outlook". */
  type: 'gmail' | 'outlook';
  customerId: number;
  userId: number;
  moduleId: 1;
  customerGuestInstanceId: number | null;
  guestMasterId?: number | null;
  customerTabletId: number | null;
}

export interface BackgroundCheckDraft {
  customerguestinstanceId: number;
  /** The group of the stay's applications; null for the first. */
  backgroundcheckgroupId: number | null;
  deferred: boolean;
  firstName: string;
  lastName: string;
  email: string;
  /** The invitation as edited in its preview. */
  [field: string]: unknown;
}

/** Single requests about one record. The caller shows the outcome and asks for what has changed. */
@Injectable({ providedIn: 'root' })
export class RecordOperationsService {
  readonly #appServer = inject(AppServerService);
  readonly #notices = inject(NoticeService);

  /** The stay that this one has been merged into, if it has. */
  mergedInto(guestId: number): Observable<{ guestId?: number | null }> {
    return this.#appServer.query(recordAddresses.mergedInto, { guestId });
  }

  addLog(note: JourneyNote): Observable<unknown> {
    return this.#appServer.post('/guestLog/addguestLog', note);
  }

  editLog(note: { guestLogId: number; comment: string; subject: string; file?: string | null }): Observable<unknown> {
    return this.#appServer.update('/guestLog/editguestLog', note, versionOf(note));
  }

  /** Adds a mail, as its file, to the journey of a stay, a contact or a room. */
  convertEmltoJSON(file: File, description: EmailImport): Observable<unknown> {
    const form = new FormData();
    for (const [name, value] of Object.entries(description)) if (value !== null) form.append(name, String(value));
    form.append('file', file);
    return this.#appServer.post(recordAddresses.importEmail, form, true);
  }

  updateGuestSetting(
    setting: StaySetting,
    record: RecordData & { cgiId: number | null },
  ): Observable<{ result: { updatedCount: number } | string }> {
    return this.#appServer.updateBeside(
      recordAddresses.staySetting,
      {
        ...record,
        modifiedField: staySettingNames[setting],
      },
      versionOf(record),
    );
  }

  getBackgroundChecks(customerguestinstanceId: number): Observable<BackgroundCheck[]> {
    return this.#appServer.query(recordAddresses.backgroundChecks, { customerguestinstanceId });
  }

  checkApplicationStatuses(group: {
    customerguestinstanceId: number;
    backgroundcheckgroupId: number;
  }): Observable<BackgroundCheckOverallStatus> {
    return this.#appServer.query(recordAddresses.backgroundGroup, group);
  }

  newBackgroundCheck(application: BackgroundCheckDraft): Observable<unknown> {
    return this.#appServer.post(recordAddresses.newBackgroundCheck, application);
  }

  updateApplicationStatus(change: { backgroundcheckId: number; backgroundcheckstatusId: number }): Observable<unknown> {
    return this.#appServer.update(recordAddresses.cancelBackgroundCheck, change, undefined);
  }

  /** `pdf` is the report as base64 text. It may take its time, so the console shows that it waits. */
  getBackgroundCheckResults(backgroundcheckId: number): Observable<{ pdf: string }> {
    return this.#appServer.blocking(this.#appServer.query(recordAddresses.backgroundResult, { backgroundcheckId }));
  }

  /** Moves the stored card from one contact to another. */
  transferCustomersCC(contacts: { sourceContact: number; targetContact: number }): Observable<unknown> {
    return this.#appServer.post(recordAddresses.transferCard, contacts);
  }

  saveGuestInstanceType(stay: {
    customerGuestInstanceId: number;
    guestinstancetypeId: GuestInstanceType;
  }): Observable<unknown> {
    return sendNow(this.#appServer.update(recordAddresses.recordType, stay, undefined), (failure) =>
      this.#notices.failed(failure),
    );
  }
}
