import { inject } from '@angular/core';
import { firstValueFrom, from, of } from 'rxjs';

import { ConfigService } from '../../../core/config.service';
import { NoticeService } from '../../../core/notices/notice.service';
import { injectOnNewest } from '../../../core/requests/newest';
import { LoginService } from '../../../core/session/login.service';
import { isSameRecord, type RecordData, type RecordKey } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { formValues, sentValues } from '../../../records/record-form/record-form';
import { injectRoomCheck } from '../../../records/record-form/room-check';
import { mayUpdate } from '../../../records/record-form/shown-fields';
import { endedStatuses } from '../../../records/stay-status.model';
import { dayText, today } from '../../../shared/dates/days';
import { injectDialogs } from '../../../shared/dialogs/dialogs';
import { changes } from '../../../shared/forms/sent-values';
import { detailsUpdate } from '../../details/details-update';
import { dayQuestion, type NewDays } from './status-days';

/**
 * Creates a function that asks the user about a new status: whether the stay begins or ends with it, and whether the stay may
 * share its room. It returns whether the status may be saved. Changed dates have been saved by then.
 */
export function injectStatusQuestions() {
  const config = inject(ConfigService);
  const dialogs = injectDialogs();
  const login = inject(LoginService);
  const mayTakeRoom = injectRoomCheck();
  const notices = inject(NoticeService);
  const onNewest = injectOnNewest();
  const openRecord = inject(OpenRecordService);

  /** Saves the dates in the same way as the details form, so that the charges, the tasks and the room are updated too. */
  async function saveDays(record: RecordKey, days: NewDays): Promise<boolean> {
    const saved = onNewest(openRecord.getNewest(record, 'data'), ({ data }) => {
      const stored = formValues(data);
      const values = { ...stored, ...days };
      if (!Object.keys(changes(sentValues(values), sentValues(stored))).length) return of(true);
      const update = detailsUpdate({ record, data, values, labels: [], availableTagIds: [] });
      return from(openRecord.sendUpdatedRecord({ ...update, customerId: login.user.customerId }));
    });
    const isSaved = await firstValueFrom(saved, { defaultValue: false }).catch((failure: unknown) => {
      notices.failed(failure);
      return false;
    });
    // The user may have opened another stay meanwhile, whose own input must stay.
    if (isSaved && isSameRecord(record, openRecord.record())) openRecord.answered.next(Object.keys(days));
    return isSaved;
  }

  return (record: RecordKey, stay: RecordData, statusflag: number): boolean | Promise<boolean> => {
    const { SessionStartDate, SessionEndDate, customerTabletid } = stay;
    if (statusflag === stay.statusFlag || !SessionStartDate || !SessionEndDate) return true;
    const getsRoom = (days: NewDays) => {
      if (endedStatuses.includes(statusflag) || !customerTabletid) return true;
      const period = {
        SessionStartDate: days.SessionStartDate ? dayText(days.SessionStartDate) : SessionStartDate,
        SessionEndDate: days.SessionEndDate ? dayText(days.SessionEndDate) : SessionEndDate,
      };
      return mayTakeRoom({ ...period, customerTabletid, customerGuestInstanceId: record.stayId, statusflag });
    };

    const mayMove = login.may('updateRecord') && mayUpdate(config, login.user);
    const question = mayMove && dayQuestion(stay, statusflag, today());
    if (!question) return getsRoom({});
    return dialogs.ask(question).then(async (days) => {
      if (!days || !(await getsRoom(days))) return false;
      return Object.keys(days).length === 0 || saveDays(record, days);
    });
  };
}
