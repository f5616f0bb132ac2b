import { inject } from '@angular/core';
import type { CanActivateFn } from '@angular/router';

import { ConfigService } from '../../core/config.service';
import { GuestStatusService } from '../../records/guest-status.service';
import { RecordDataType, recordKey } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { panels } from './panels';
import { SlotLayoutService } from './slot-layout.service';

/**
 * A guard that always allows access. It requests the page's data while the access check is still running, which saves a round
 * trip.
 */
export const askAhead: CanActivateFn = async ({ params }) => {
  // This service loads the statuses when it is created.
  inject(GuestStatusService);
  inject(ConfigService).get();
  const layout = inject(SlotLayoutService);
  const openRecord = inject(OpenRecordService);
  await layout.getSLotLayout();
  const parts = layout.openPanels().flatMap((type) => panels[type]?.part ?? []);
  const record = recordKey(params['type'] === 'contact' ? 'contact' : 'stay', params['id'] as string);
  openRecord.askAhead(record, [RecordDataType.general, ...parts]);
  return true;
};
