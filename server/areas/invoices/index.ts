/*
 * Charges, invoices and payments
 *
 * The folders are ordered like the floors of a building: each uses those below it, and none above. From the top:
 *
 * | Floor                 | Contents                                                                                   |
 * |-----------------------|--------------------------------------------------------------------------------------------|
 * | `record-page`         | "Payments" on the page of a stay or a contact                                              |
 * | `sending`             | the invoice as a document, and the message that brings it                                  |
 * | `bills`               | invoices, until they are paid or void                                                      |
 * | `ledger`              | the entries for the accounts                                                               |
 * | `payments`            | payments and refunds                                                                       |
 * | `memos`               | the credits of a payee                                                                     |
 * | `changed-stays`       | what staff are asked and told after a change of a stay, its prices or its charges          |
 * | `charges`             | storing charges and credits; `after-change.ts`: what becomes of them if their stay changes |
 * | `room-billing`        | the schedules that come with a room, and which guest is billed for it                      |
 * | `stay-schedules`      | the schedules of a stay or a contact: what each has charged, and charges next              |
 * | `pricing`             | what a day costs, with which taxes, and who may pay it                                     |
 * | `schedules`           | for which days a schedule charges; expenses use it, too                                    |
 * | `setup`               | what staff choose from: templates, tax rates, lists                                        |
 * | `changes.ts`          | how an invoice changes                                                                     |
 * | `invoices.service.ts` | what is stored                                                                             |
 *
 * Above them all are this file, `automation.service.ts` with the functions for automation rules, and `sample` with the sample data.
 *
 * New code belongs to the floor whose contents it fits. If you need a function from above, move it down, or your code up. Lint refuses
 * an import from above if it makes a circle.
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
