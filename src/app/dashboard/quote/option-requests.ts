import type { Deal } from '../../records/open-record.model';
import type { DashboardRow } from '../dashboard.model';

export const newOption = (stayId: number, row: DashboardRow, dealIndex: number, expirationDate?: string): Deal => ({
  dealId: row.dealId,
  customerGuestInstanceId: stayId,
  customerTabletId: row.customerTabletid,
  dealStatusId: 1,
  dealStatusName: 'Open',
  contactId: null,
  estimatedSize: null,
  realSize: null,
  reasonUnsuccessful: null,
  reasonRenegotiated: null,
  closedDate: null,
  notes: null,
  openedDate: new Date().toISOString(),
  expirationDate,
  dealIndex,
  label: row.label,
  roomTypeName: row.roomTypeName,
});

/**
 * The fields that are sent when options are reordered. The type of the rate and the labels are included, because servers that
 * replace the whole record would delete them.
 */
const keptInOrder: (keyof Deal)[] = [
  'dealId',
  'customerGuestInstanceId',
  'customerTabletId',
  'dealStatusId',
  'dealStatusName',
  'contactId',
  'estimatedSize',
  'realSize',
  'reasonUnsuccessful',
  'reasonRenegotiated',
  'openedDate',
  'closedDate',
  'notes',
  'expirationDate',
  'label',
  'roomTypeName',
  'leaseratetypeId',
  'labels',
];

export const orderedOption = (deal: Deal, dealIndex: number): Deal => ({
  ...Object.fromEntries(keptInOrder.map((name) => [name, deal[name]])),
  dealIndex,
});
