/*
 * Fills the store with items, shares, invoices and payments for one customer's recent stays. Each
 * stay gets an item whose price is split into shares per payee; an invoice then takes over the
 * shares of the stay's contact, and its fate decides on message, payments and refund. Choices
 * follow the stay's position in the list sorted by departure, so the order matters. The setup in
 * `setup.ts` must have run before, because `booked` looks up its list items, and
 * `addSamplePayments` later picks from the open invoices made here.
 */
import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { PaymentMethod } from '../../../../src/app/invoices/invoice.model.ts';
import { PaymentSource } from '../../../../src/app/invoices/payments/payment.model.ts';
import { calculateInvoiceItem } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { updateChargeTax } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { minus, product, share } from '../../../../src/app/shared/money/money.model.ts';
import { daysBetween } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { dayAfter, randomNumbers } from '../../core/sample/sample-values.service.ts';
import { contactOf, contacts, stays, type Stay } from '../../records/records.service.ts';
import { blankInvoice } from '../bills/billing.ts';
import { takeOff } from '../charges/refund-lines.ts';
import {
  gatewayPage,
  invoiceItems,
  invoices,
  PaymentKind,
  payments,
  settle,
  shares,
  type StoredItem,
  type StoredShare,
} from '../invoices.service.ts';
import { ratesOfItem } from '../pricing/tax-rates.ts';
import { booked } from './setup.ts';

const customerId = 1;

/** What happens to the invoices of past stays, in turn. */
const fates = [
  'paid',
  'paid',
  'sent',
  'paid',
  'partly',
  'paid',
  'paid',
  'void',
  'paid',
  'sent',
  'paid',
  'refunded',
] as const;
/**
 * Only present stays can be "unsent". It isn't in `fates`, so an invoice for a past stay is sent
 * or void.
 */
type Fate = (typeof fates)[number] | 'unsent';

/** Creates invoices for the stays of the last ten weeks. Some present guests have unbilled charges. */
export function addSampleBilling(store: Store, today: Date): void {
  const random = randomNumbers(22);
  const day = (offset: number) => dayAfter(today, offset);
  // Days are "YYYY-MM-DD" text, so comparing them as strings follows the calendar. An email is
  // required because the invoice message goes to that address.
  const billable = stays(store)
    .by('customerId', customerId)
    .filter(
      (stay) => stay.arrival < day(0) && stay.departure > day(-70) && !stay.masterId && contactOf(store, stay).email,
    )
    .sort((a, b) => a.departure.localeCompare(b.departure));
  const sponsors = contacts(store)
    .by('customerId', customerId)
    .filter(({ companyId, email }) => companyId && email);

  billable.forEach((stay, index) => {
    const isOver = stay.departure <= day(0);
    const isLease = daysBetween(stay.arrival, stay.departure) > 30;
    const lodging = {
      taxable: true,
      taxratetypeIds: [1, 2, 3],
      financiallist: booked(store, 'Room Revenue', 'Lodging'),
    };
    const last = isOver ? stay.departure : day(-1);
    // Bills only the calendar month of `last`, cut to the stay: the later of arrival and the
    // first, the earlier of departure and month's end. A stay from January 10th to March 15th that
    // is over gets March 1st to 15th. `rent` and `room` are both built for each stay, so each
    // takes a random number even if it isn't used.
    const rent = {
      invoiceitemname: 'Rent',
      pricetypeId: PriceType.monthly,
      baseprice: random.between(38, 64) * 50,
      startdate: [stay.arrival, `${last.slice(0, 8)}01`].sort()[1]!,
      enddate: [stay.departure, lastOfMonth(last)].sort()[0]!,
    };
    const room = {
      invoiceitemname: 'Room',
      pricetypeId: PriceType.nightly,
      baseprice: random.between(11, 21) * 10 - 1,
    };
    // The second payee is a company contact, for present stays at positions 3, 10, 17 and so on.
    // `sponsors` mustn't be empty then.
    const payees = !isOver && index % 7 === 3 ? [stay.contactId, random.pick(sponsors).id] : [stay.contactId];
    const made = addItem(store, stay, last, { ...lodging, ...(isLease ? rent : room) }, payees);
    if (index % 3 === 0) {
      const financiallist = booked(store, 'Service Fees', 'Cleaning');
      made.push(
        ...addItem(store, stay, last, {
          invoiceitemname: 'Final Cleaning',
          ratetypeId: 5,
          baseprice: 95,
          financiallist,
        }),
      );
    }
    if (index % 11 === 4)
      made.push(...addItem(store, stay, last, { invoiceitemname: 'Goodwill Credit', baseprice: -40 }));

    // The company's share stays without an invoice, because `addInvoice` bills only the stay's
    // contact.
    const own = made.filter(({ payeeId }) => payeeId === stay.contactId);
    // Position 7 is void, and position 12 starts again with "paid". Present stays are invoiced
    // only at odd positions: 1 and 5 unsent, 3 and 7 sent. At even ones, the shares keep
    // `invoiceId` null and remain unbilled.
    if (isOver) addInvoice(store, stay, own, stay.departure, fates[index % fates.length]!);
    else if (index % 2) addInvoice(store, stay, own, day(-1), index % 4 === 1 ? 'unsent' : 'sent');
  });

  // An example of an invoice that was changed in the accounting system. Its page refuses payments, so it isn't one of the newest,
  // which people try first.
  const { id, syncInfo, total } = invoices(store)
    .by('paid', 0)
    .filter(({ sentOn, isVoid }) => sentOn && !isVoid)
    .at(-5)!;
  // Both levels are spread so that the other sync fields survive. A total of 400 is recorded as
  // 375 here.
  invoices(store).update(id, { syncInfo: { ...syncInfo, sId2: { ...syncInfo?.sId2, totalAmt: minus(total, 25) } } });
}

/**
 * The month in the text counts from 1, but `Date.UTC` counts from 0, so it points to the next
 * month, whose day 0 is the last day of this one: "2024-02-10" gives "2024-02-29".
 */
const lastOfMonth = (day: string) =>
  new Date(Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)), 0)).toISOString().slice(0, 10);

/**
 * Stores one item and a share for each payee. `more` comes last and overrides the defaults before
 * the price is calculated. It handles one or two payees, as there are only two weights and two
 * share names.
 */
function addItem(
  store: Store,
  stay: Stay,
  on: string,
  more: Partial<StoredItem>,
  payees = [stay.contactId],
): StoredShare[] {
  const item = invoiceItems(store).insert(
    calculateInvoiceItem({
      customerId,
      stayId: stay.id,
      contactId: null,
      assignedguestinstanceId: stay.id,
      payeeId: stay.contactId,
      invoiceitemname: '',
      ratetypeId: 1,
      pricetypeId: PriceType.full,
      baseprice: 0,
      quantity: 1,
      price: 0,
      startdate: stay.arrival,
      enddate: stay.departure,
      invoicestartdate: null,
      invoiceenddate: null,
      taxable: false,
      taxratetypeIds: [],
      taxableThreshold: null,
      financiallist: [],
      comment: null,
      invoiceitemtemplateId: null,
      invoiceitemscheduleId: null,
      createdDate: `${on}T13:00:00.000Z`,
      ...more,
    }),
  );
  const locationrates = ratesOfItem(store, item);
  // Two payees split the price 3 to 2, so 500 becomes 300 and 200. A single payee gets all of it.
  // Tax is then worked out for each share from its own price.
  return share(item.price, [3, 2].slice(0, payees.length)).map((price, index) => {
    const { tax, taxrates } = updateChargeTax({ price, locationrates }, item);
    return shares(store).insert({
      customerId,
      invoiceitemId: item.id,
      invoiceId: null,
      payeeId: payees[index]!,
      price,
      tax,
      taxrates,
      chargename: payees.length > 1 ? ['Guest share', 'Company share'][index]! : item.invoiceitemname,
      comment: null,
    });
  });
}

function addInvoice(store: Store, stay: Stay, taken: StoredShare[], on: string, fate: Fate): void {
  const payee = contactOf(store, stay);
  const at = `${on}T14:00:00.000Z`;
  const { id } = invoices(store).insert({
    ...blankInvoice,
    customerId,
    payeeId: payee.id,
    createdDate: at,
    autochargeCC: 0,
    manualSendOnly: 0,
    id: 1001 + invoices(store).size,
    duedate: dayAfter(new Date(on), 15),
    isVoid: fate === 'void',
  });
  for (const share of taken) shares(store).update(share.id, { invoiceId: id });
  // The shares must be attached first, since the payments below are derived from this total.
  const { total } = settle(store, id);
  if (fate === 'unsent') return;

  const message = {
    Description: 'Invoice',
    userName: 'Marcus Oyelaran',
    messageSentOn: at,
    emailRecipients: payee.email,
    emailSubject: `Your invoice ${id} from Harbour Residences`,
    emailText: `<p>Dear ${payee.firstName},</p><p>Thank you for staying with us. Your invoice ${id} is attached.</p>`,
  };
  invoices(store).update(id, {
    sentOn: at,
    sentMessages: [message],
    stripeUrl: payee.stripeCustomer ? gatewayPage(id) : null,
  });
  // A total of 200 gives one payment of 80 for "partly", and 200 and -200 for "refunded". The sign
  // later tells payments from refunds.
  const amounts = { paid: [total], partly: [product([total, 0.4])], refunded: [total, -total], sent: [], void: [] }[
    fate
  ];
  for (const paymentamount of amounts) {
    payments(store).insert({
      customerId,
      invoiceId: id,
      paymentamount,
      paymentdate: at,
      invoicedatetypeId: paymentamount > 0 ? PaymentKind.payment : PaymentKind.refund,
      ...(payee.cctype
        ? {
            paymentmethodId: PaymentMethod.card,
            sourceId: PaymentSource.stripe,
            sourceName: 'Stripe',
            stripePaymentInfo: paymentamount > 0 ? 'card on file' : null,
            cctype: payee.cctype,
          }
        : { paymentmethodId: PaymentMethod.check, sourceId: PaymentSource.console }),
    });
  }
  if (fate === 'refunded') takeOff(store, invoices(store).get(id)!, total, at);
  // Settles again after the payments and `takeOff`, so that the invoice reflects both. Without
  // payments, the first result still holds.
  if (amounts.length) settle(store, id);
}
