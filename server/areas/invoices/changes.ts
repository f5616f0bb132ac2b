import { may } from '../../../src/app/core/session/rights.model.ts';
import { type InvoiceStatus, takesPayments } from '../../../src/app/invoices/invoice.model.ts';
import { endedStatuses } from '../../../src/app/records/stay-status.model.ts';
import { shownMoney } from '../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import type { About } from '../guest-messages/render.service.ts';
import { changesOf, writeHistory } from '../history/history.service.ts';
import { settledEverywhere, tellStaffInTurn } from '../journey/open-points.service.ts';
import { announceChange } from '../records/announce.service.ts';
import {
  contactName,
  contacts,
  hasNeverCome,
  isStay,
  stays,
  type Contact,
  type Stay,
} from '../records/records.service.ts';
import {
  invoices,
  itemOf,
  settle,
  shares,
  statusName,
  statusNow,
  type StoredInvoice,
  type StoredItem,
} from './invoices.service.ts';

const told = {
  payeeId: field.id().titled('Payee', (id, store) => contactName(store, id)),
  status: field.id().titled('Status', statusName),
  duedate: field.day().titled('Due Date'),
  chargeCount: field.number().titled('Charges'),
  total: field.number().titled('Total', shownMoney),
  paid: field.number().titled('Paid', shownMoney),
  manualSendOnly: field.flag().titled("Don't Send Automatically"),
  autochargeCC: field.flag().titled('Auto Charge'),
};

function stateOf(store: Store, id: number) {
  const invoice = invoices(store).get(id)!;
  return { ...invoice, status: statusNow(store, invoice), chargeCount: shares(store).by('invoiceId', id).length };
}

/**
 * Make every change of an invoice, its shares or its payments inside this function. Afterwards it updates the totals and the
 * history, and informs open record pages.
 */
export function changeInvoice(
  server: Server,
  call: Call,
  id: number,
  change: () => unknown,
  isNew = false,
): StoredInvoice {
  const { store } = call;
  const before = isNew ? undefined : stateOf(store, id);
  const concerned = recordsOn(store, id);
  change();
  const after = settle(store, id);
  const state = stateOf(store, id);
  writeHistory(call, 'invoice', before, state, changesOf(store, told, before, state));
  if (!takesPayments(state.status)) settleAttempts(server, id);
  announceChange(server, [...new Set([...concerned, ...recordsOn(store, id)])], { by: call.user });
  return after;
}

export const refusedAs = (status: InvoiceStatus, why: string): Refusal =>
  new Refusal(409, `This invoice is ${statusName(status).toLowerCase()}. ${why}`);

/** Whether somebody who may see charges reads the results of a change. Nobody reads those of an automation rule. */
export const readsAboutCharges = ({ user }: Pick<Call, 'user'>): boolean => user.id > 0 && may(user, 'invoices');

/** What the server does automatically with an invoice. Each failure becomes an open journey entry of its own. */
type Attempt = 'send' | 'charge';

const aboutAttempt = (attempt: Attempt, invoiceId: number) => `${attempt} invoice ${invoiceId}`;

export function tellAttempt(server: Server, { stay, payee, invoice }: About, attempt: Attempt, text: string): void {
  const point = { about: aboutAttempt(attempt, invoice!.id), text };
  if (stay) tellStaffInTurn(server, 'stay', stayToTell(server.store, stay, invoice!.id).id, point);
  else tellStaffInTurn(server, 'contact', payee!.id, point);
}

/**
 * The stay on whose journey staff read about an invoice. If the main guest has left, nobody opens that stay any more. Then it is the
 * stay of a group member whose charges are on the invoice, and who is still expected or in house.
 */
function stayToTell(store: Store, stay: Stay, invoiceId: number): Stay {
  const isOver = (other: Stay) => endedStatuses.includes(other.statusFlag) || hasNeverCome(store, other);
  const members = recordsOn(store, invoiceId)
    .filter(isStay)
    .filter(({ masterId }) => masterId === stay.id);
  return [stay, ...members].find((other) => !isOver(other)) ?? stay;
}

/** Resolves these journey entries once an invoice is sent, or once nobody has to pay it any more. */
export function settleAttempts(server: Server, invoiceId: number, attempts: Attempt[] = ['send', 'charge']): void {
  for (const attempt of attempts) settledEverywhere(server, aboutAttempt(attempt, invoiceId));
}

/** The payee of an invoice, and the records whose charges are on it. */
export const recordsOn = (store: Store, invoiceId: number): (Stay | Contact)[] => [
  contacts(store).get(invoices(store).get(invoiceId)!.payeeId)!,
  ...shares(store)
    .by('invoiceId', invoiceId)
    .flatMap((share) => recordsOf(store, itemOf(store, share))),
];

/** The records on whose pages an item is listed (see `itemsOn`). */
export function recordsOf(store: Store, item: StoredItem): (Stay | Contact)[] {
  const { stayId, contactId, assignedguestinstanceId } = item;
  const payees = stayId || contactId ? [] : shares(store).by('invoiceitemId', item.id);
  return [
    ...[stayId, assignedguestinstanceId].map((id) => stays(store).get(id ?? 0)),
    ...[contactId, ...payees.map(({ payeeId }) => payeeId)].map((id) => contacts(store).get(id ?? 0)),
  ].filter((record) => record !== undefined);
}
