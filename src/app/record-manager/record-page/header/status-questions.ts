import { inject } from '@angular/core';
import { firstValueFrom, from } from 'rxjs';

import { ConfigService } from '../../../core/config.service';
import { LoginService } from '../../../core/login.service';
import { injectOnNewest } from '../../../core/newest';
import { NoticeService } from '../../../core/notices/notice.service';
import type { RecordData, RecordKey } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { formValues } from '../../../records/record-form/record-form';
import { injectRoomCheck } from '../../../records/record-form/room-check';
import { mayUpdate } from '../../../records/record-form/shown-fields';
import { endedStatuses, StayStatus } from '../../../records/stay-status.model';
import { pickedDay, today } from '../../../shared/dates/days';
import { shownDate } from '../../../shared/dates/shown-date';
import { injectDialogs } from '../../../shared/dialogs/dialogs';
import { detailsUpdate } from '../../details/details-update';

/**
 * What only the user knows of a new status: whether the stay is to share its room, or has ended today. Gives whether the
 * status may be saved; an earlier departure is stored by then.
 */
export function injectStatusQuestions() {
  const config = inject(ConfigService);
  const dialogs = injectDialogs();
  const login = inject(LoginService);
  const mayTakeRoom = injectRoomCheck();
  const notices = inject(NoticeService);
  const onNewest = injectOnNewest();
  const openRecord = inject(OpenRecordService);

  /** As the details save it: so charges, tasks and the room follow. */
  async function endToday(record: RecordKey): Promise<boolean> {
    const saved = onNewest(openRecord.getNewest('data'), ({ data }) => {
      const values = formValues(data);
      const day = today();
      // Who came early may leave before the day of arrival.
      const arrival = values.SessionStartDate && values.SessionStartDate < day ? values.SessionStartDate : day;
      const period = { SessionStartDate: arrival, SessionEndDate: day };
      const update = detailsUpdate({ record, data, values: { ...values, ...period }, labels: [], availableTagIds: [] });
      return from(openRecord.sendUpdatedRecord({ ...update, customerId: login.user.customerId }));
    });
    return firstValueFrom(saved, { defaultValue: false }).catch((failure: unknown) => {
      notices.failed(failure);
      return false;
    });
  }

  async function mayLeave(record: RecordKey, departure: string): Promise<boolean> {
    const answer = await dialogs.ask({
      title: 'Left today?',
      message: `The stay is booked until ${shownDate(departure)}. With "Yes" it ends today, and its tasks and room follow.`,
    });
    return answer === true ? endToday(record) : answer !== undefined;
  }

  return (record: RecordKey, stay: RecordData, statusflag: number): boolean | Promise<boolean> => {
    const { SessionStartDate, SessionEndDate, customerTabletid } = stay;
    if (statusflag === stay.statusFlag || !SessionStartDate || !SessionEndDate) return true;
    if (statusflag === StayStatus.checkedOut) {
      const isEarly = pickedDay(SessionEndDate)! > today();
      return (
        !isEarly || !login.may('updateRecord') || !mayUpdate(config, login.user) || mayLeave(record, SessionEndDate)
      );
    }
    if (endedStatuses.includes(statusflag) || !customerTabletid) return true;
    const period = { SessionStartDate, SessionEndDate };
    return mayTakeRoom({ ...period, customerTabletid, customerGuestInstanceId: record.stayId, statusflag });
  };
}
