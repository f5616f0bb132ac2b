import type { Area } from '../platform/area.ts';
import { administrationArea } from './administration/index.ts';
import { backgroundChecksArea } from './background-checks/index.ts';
import { bookingWidgetArea } from './booking-widget/index.ts';
import { buildingsArea } from './buildings/index.ts';
import { cardGatewayArea } from './card-gateway/index.ts';
import { companiesArea } from './companies/index.ts';
import { configurationArea } from './configuration/index.ts';
import { coreArea } from './core/index.ts';
import { dashboardArea } from './dashboard/index.ts';
import { documentInstancesArea, documentsArea } from './documents/index.ts';
import { expensesArea } from './expenses/index.ts';
import { extensionArea } from './extension/index.ts';
import { filesArea } from './files/index.ts';
import { guestChatArea } from './guest-chat/index.ts';
import { guestContentArea } from './guest-content/index.ts';
import { guestImportArea } from './guest-import/index.ts';
import { guestMessagesArea } from './guest-messages/index.ts';
import { guestServicesArea } from './guest-services/index.ts';
import { historyArea } from './history/index.ts';
import { internalChatArea } from './internal-chat/index.ts';
import { invoiceSchedulesArea } from './invoice-schedules/index.ts';
import { invoicesArea } from './invoices/index.ts';
import { journeyArea } from './journey/index.ts';
import { labelAdminArea } from './label-admin/index.ts';
import { labelsArea } from './labels/index.ts';
import { locationsArea } from './locations/index.ts';
import { loginArea } from './login/index.ts';
import { loyaltyArea } from './loyalty/index.ts';
import { messageTemplatesArea } from './message-templates/index.ts';
import { offersArea } from './offers/index.ts';
import { outboxArea } from './outbox/index.ts';
import { postsArea } from './posts/index.ts';
import { pushArea } from './push/index.ts';
import { rateAdminArea } from './rate-admin/index.ts';
import { recordManagerArea } from './record-manager/index.ts';
import { optionsArea } from './record-manager/options/index.ts';
import { recordViewArea } from './record-views/index.ts';
import { reportsArea } from './reports/index.ts';
import { roomDetailsArea, roomsArea } from './rooms/index.ts';
import { sharingArea } from './sharing/index.ts';
import { staffArea } from './staff/index.ts';
import { surveysArea } from './surveys/index.ts';
import { tasksArea } from './tasks/index.ts';
import { tolviAdminArea } from './tolvi-admin/index.ts';
import { userSettingsArea } from './user-settings/index.ts';
import { visitsArea } from './visits/index.ts';
import { voiceArea } from './voice/index.ts';
import { automationArea } from './automation/index.ts';

/** One area on each line. The sample data of an area can use that of the areas above it. */
export const areas: Area[] = [
  coreArea,
  staffArea,
  loginArea,
  filesArea,
  outboxArea,
  labelsArea,
  labelAdminArea,
  historyArea,
  companiesArea,
  documentsArea,
  locationsArea,
  loyaltyArea,
  roomsArea,
  buildingsArea,
  recordManagerArea,
  guestServicesArea,
  surveysArea,
  journeyArea,
  guestChatArea,
  optionsArea,
  guestMessagesArea,
  documentInstancesArea,
  invoicesArea,
  rateAdminArea,
  cardGatewayArea,
  expensesArea,
  backgroundChecksArea,
  recordViewArea,
  internalChatArea,
  userSettingsArea,
  visitsArea,
  pushArea,
  tasksArea,
  dashboardArea,
  postsArea,
  guestImportArea,
  reportsArea,
  messageTemplatesArea,
  automationArea,
  roomDetailsArea,
  bookingWidgetArea,
  sharingArea,
  extensionArea,
  voiceArea,
  tolviAdminArea,
  guestContentArea,
  offersArea,
  administrationArea,
  invoiceSchedulesArea,
  configurationArea,
];
