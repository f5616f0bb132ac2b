import { inject } from '@angular/core';
import type { CanActivateFn } from '@angular/router';

import { ConfigService } from '../../core/config.service';
import { GuestStatusService } from '../../records/guest-status.service';
import { RecordDataType, recordKey } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { panels } from './panels';
import { SlotLayoutService } from './slot-layout.service';

/** Stops nobody. It asks for what the page will show while the access check is on its way: one round trip for all. */
export const askAhead: CanActivateFn = async ({ params }) => {
  // Its statuses load when it is first used.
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
