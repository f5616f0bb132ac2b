import type { Area } from '../../platform/area.ts';
import { addInvoices } from './bills/index.ts';
import { addSending } from './sending/send.ts';
import { addInvoiceTokens } from './sending/tokens.ts';
import { addToJourneys } from './bills/journey.ts';
import { addChargeUpdates } from './items/charge-updates.service.ts';
import { addItems } from './items/index.ts';
import { chargeOrders } from './items/order-charges.service.ts';
import { addCreditMemos } from './memos/index.ts';
import { addPayments } from './payments/pay.ts';
import { addRefunds } from './payments/refunds.ts';
import { addPayees } from './record/payees.ts';
import { addSchedules } from './schedules/index.ts';
import { addSamplePayments } from './sample/payments.ts';
import { addSampleBilling } from './sample/billing.ts';
import { addSamplePostDates } from './sample/post-dates.ts';
import { addSampleSetup } from './sample/setup.ts';
import { addLedger } from './ledger/index.ts';
import { addFinancialSchedules } from './schedules/schedule-form.ts';
import { addFinancialLists } from './setup/financial-lists.ts';
import { addTaxRates } from './setup/tax-rates.ts';
import { addTemplates } from './setup/templates.ts';
import { addLookups } from './setup/lookups.ts';

export const invoicesArea: Area = {
  name: 'invoices',
  setUp(server) {
    addLookups(server);
    addTemplates(server);
    addFinancialSchedules(server);
    addFinancialLists(server);
    addTaxRates(server);
    addLedger(server);
    addItems(server);
    addChargeUpdates(server);
    chargeOrders(server);
    addInvoices(server);
    addPayments(server);
    addRefunds(server);
    addCreditMemos(server);
    addPayees(server);
    addSchedules(server);
    addToJourneys(server);
    addSending(server);
    addInvoiceTokens(server);
  },
  sample({ store }, { today }) {
    addSampleSetup(store);
    addSampleBilling(store, today);
    addSamplePayments(store, today);
    addSamplePostDates(store, today);
  },
};
