/*
 * Charges, invoices and payments
 *
 * | Folder        | Contents                                                                       |
 * |---------------|--------------------------------------------------------------------------------|
 * | setup         | what staff choose from: templates, tax rates, financial lists, payment methods |
 * | record        | who pays for a stay or a contact, and on which terms                           |
 * | items         | charges, with their prices and taxes                                           |
 * | schedules     | charges that are made by themselves: for which days, and when                  |
 * | room-billing  | which guest is billed for a room, by the rates of the room                     |
 * | changed-stays | what becomes of charges when their stay or its price changes                   |
 * | bills         | invoices: from the first charge on them until they are paid or void            |
 * | sending       | the invoice as a document, and the message that brings it                      |
 * | payments      | payments and refunds                                                           |
 * | memos         | the credits of a payee                                                         |
 * | ledger        | the entries for the accounts, and their post dates                             |
 * | sample        | sample data                                                                    |
 *
 * Other areas read the records through `invoices.service.ts`. Automation rules act through `automation.service.ts`.
 */

import type { Area } from '../../platform/area.ts';
import { addInvoices } from './bills/index.ts';
import { addToJourneys } from './bills/journey.ts';
import { addChargeUpdates } from './changed-stays/charge-updates.service.ts';
import { addChargesJob } from './charges/charges-job.ts';
import { chargeOrders } from './charges/order-charges.service.ts';
import { addLedger } from './ledger/index.ts';
import { addCreditMemos } from './memos/index.ts';
import { addPayments } from './payments/pay.ts';
import { addRefunds } from './payments/refunds.ts';
import { addItems } from './record-page/charges.ts';
import { addPayees } from './record-page/payees.ts';
import { addSchedules } from './record-page/schedules.ts';
import { addSampleBilling } from './sample/billing.ts';
import { addSamplePayments } from './sample/payments.ts';
import { addSamplePostDates } from './sample/post-dates.ts';
import { addSampleSetup } from './sample/setup.ts';
import { addSending } from './sending/send.ts';
import { addInvoiceTokens } from './sending/tokens.ts';
import { addFinancialLists } from './setup/financial-lists.ts';
import { addLookups } from './setup/lookups.ts';
import { addTaxRates } from './setup/tax-rates.ts';
import { addTemplates } from './setup/templates.ts';
import { addFinancialSchedules } from './stay-schedules/schedule-form.ts';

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
    addChargesJob(server);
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
