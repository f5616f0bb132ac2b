import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { sendNow } from '../core/requests/send-now';
import { versionOf } from '../core/requests/version.model';
import type { BackgroundCheck, BackgroundCheckOverallStatus } from './background-check.model';
import type { RecordData } from './open-record.model';
import { recordAddresses, type StaySetting, staySettingNames } from './record-addresses.model';
import type { GuestInstanceType } from './record.model';

/** A note that is added to the journey of a stay, a contact or a room. */
export interface JourneyNote {
  guestId?: number | null;
  guestMasterId?: number | null;
  customerTabletId?: number;
  comment: string;
  subject: string;
  file?: string | null;
}

export interface EmailImport {
  /** The format: "gmail" for an .eml file, "outlook" for an .msg file. */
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
  /** The group to which the application is added. Null for the first application of the stay. */
  backgroundcheckgroupId: number | null;
  deferred: boolean;
  firstName: string;
  lastName: string;
  email: string;
  /** The text of the invitation, as the user has edited it in the preview. */
  [field: string]: unknown;
}

/** Requests about a single record. The caller shows the result and reloads what has changed. */
@Injectable({ providedIn: 'root' })
export class RecordOperationsService {
  readonly #appServer = inject(AppServerService);
  readonly #notices = inject(NoticeService);

  /** Finds the stay into which this one has been merged, if any. */
  mergedInto(guestId: number): Observable<{ guestId?: number | null }> {
    return this.#appServer.query(recordAddresses.mergedInto, { guestId });
  }

  addLog(note: JourneyNote): Observable<unknown> {
    return this.#appServer.post('/guestLog/addguestLog', note);
  }

  editLog(note: { guestLogId: number; comment: string; subject: string; file?: string | null }): Observable<unknown> {
    return this.#appServer.update('/guestLog/editguestLog', note, versionOf(note));
  }

  /** Uploads an e-mail file and adds it to the journey of a stay, a contact or a room. */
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

  /** Loads a report as a PDF in base64. This can take long, so the console shows a progress indicator and blocks input. */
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
