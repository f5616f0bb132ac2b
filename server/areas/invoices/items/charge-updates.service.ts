import { may } from '../../../../src/app/core/rights.model.ts';
import { namedAnew } from '../../../../src/app/invoices/pricing/naming.model.ts';
import {
  calculateInvoiceItem,
  hasBorderNight,
  isByTime,
  refreshInvoiceItemCharges,
} from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { updateChargeTax } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { round, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { hangsOn, inField } from '../../../platform/dependents.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellResults } from '../../records/announce.service.ts';
import { linkableStays, stays, type Stay } from '../../records/records.service.ts';
import { charges, invoiceItems, type StoredItem } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { labelOn } from './from-template.ts';
import { saveItem } from './save-item.ts';
import { ratesOfItem } from './tax-rates.ts';

type Before = Pick<Stay, 'arrival' | 'departure' | 'labels'>;

/** What a stay was before a save, until the user has answered whether its charges shall follow. */
interface Offer extends OwnedRecord {
  stayId: number;
  transactionId: number;
  before: Before;
}

const offers = (store: Store) => store.collection<Offer>('chargeUpdates');
hangsOn('stay', offers, inField('stayId'), 'remove');

/** After the save of a stay: the unbilled charges that relied on what it has changed. Of billed ones the user is told. */
export function offerChargeUpdates(server: Server, call: Call, stay: Stay, transactionId: number): number[] {
  const { store, user } = call;
  if (!may(user, 'invoices')) return [];
  const now = stays(store).get(stay.id)!;
  if (taxPlace(now) === taxPlace(stay) && JSON.stringify(now.labels) === JSON.stringify(stay.labels)) return [];
  const before = { arrival: stay.arrival, departure: stay.departure, labels: stay.labels };
  const found = outdatedItems(store, now, before, taxPlace(now) !== taxPlace(stay));
  tellResults(
    server,
    user,
    'invoices',
    stay.id,
    found.flatMap(({ obstacle }) => obstacle ?? []),
  );
  for (const { id } of offers(store).by('stayId', stay.id)) offers(store).remove(id);
  const open = found.flatMap(({ obstacle, shares }) => (obstacle ? [] : shares.map(({ chargeId }) => chargeId!)));
  if (open.length) offers(store).insert({ customerId: stay.customerId, stayId: stay.id, transactionId, before });
  return open;
}

const taxPlace = ({ arrival, departure, roomId, roomTypeId }: Stay) => [arrival, departure, roomId, roomTypeId].join();

const request = {
  stay: field.record(linkableStays).optional().sentAs('customerguestinstanceId'),
  transactionId: field.id(),
};

export function addChargeUpdates(server: Server): void {
  server.post('/invoices/checkForChargeUpdates/', 'invoices', request, (call) => {
    const { store, sent } = call;
    const offer =
      sent.stay &&
      offers(store)
        .by('stayId', sent.stay.id)
        .find((one) => one.transactionId === sent.transactionId);
    if (!offer)
      throw new Refusal(409, 'The charges were not updated: the record has changed again, or they are up to date');
    offers(store).remove(offer.id);
    const results = outdatedItems(store, sent.stay!, offer.before, true).map(({ item, shares, was, is, obstacle }) => {
      if (obstacle) return obstacle;
      saveItem(
        server,
        call,
        item,
        shares.map(({ chargeId, chargename, comment, price, payeeId }) => ({
          ...{ chargename, price, payeeId },
          chargeId: chargeId!,
          comment: comment ?? null,
          taxrates: [],
        })),
      );
      const text = `"${item.invoiceitemname}" is now ${shownMoney(is)} with tax (was ${shownMoney(was)}).`;
      return { notificationtypeId: 1, icon: 'receipt', text };
    });
    tellResults(server, call.user, 'invoices', offer.stayId, results);
    return { result: 'Charges Updated' };
  });
}

/** The stay's items that would come out otherwise today, as they would. */
function outdatedItems(store: Store, stay: Stay, before: Before, hasMoved: boolean) {
  return invoiceItems(store)
    .by('stayId', stay.id)
    .flatMap((old) => {
      const { charges: stored, ...item } = namedAnew(
        { ...following(store, old, stay, before), charges: charges(store).by('invoiceitemId', old.id) },
        old,
      );
      const hasChanged = item.startdate !== old.startdate || item.enddate !== old.enddate || item.price !== old.price;
      const locationrates = ratesOfItem(store, item);
      const shares = refreshInvoiceItemCharges({
        ...item,
        charges: stored.map((charge) => ({ ...charge, chargeId: charge.id })),
      }).map((charge) => updateChargeTax({ ...charge, locationrates }, item));
      const [was, is] = [stored, shares].map((all) => sum(all.flatMap(({ price, tax }) => [price, tax])));
      if (!hasChanged && (!hasMoved || was === is)) return [];
      const invoiceId = stored.find((charge) => charge.invoiceId)?.invoiceId;
      const isOutside = item.startdate > item.enddate;
      const why = invoiceId ? `it is on invoice ${invoiceId}` : isOutside ? 'it lies outside the new dates' : '';
      const text = `"${old.invoiceitemname}" relies on what was changed, but stays as it is: ${why}.`;
      return [{ item, shares, was, is, obstacle: why ? { notificationtypeId: 2, icon: 'warning', text } : undefined }];
    });
}

/**
 * An item priced by time begins and ends with the stay where it did before, and a part of the stay loses the days that the
 * stay has lost. One priced by a label follows its value.
 */
function following(store: Store, item: StoredItem, stay: Stay, before: Before): StoredItem {
  const moved = <Day>(day: Day, end: 'arrival' | 'departure') =>
    isByTime(item) && day === before[end] ? stay[end] : day;
  const isPart = isByTime(item) && item.startdate >= before.arrival && item.enddate <= before.departure;
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  const tagId = template?.priceFrom === 'label' ? template.pricelabelId : null;
  const [was, is] = [{ ...stay, ...before }, stay].map((one) => labelOn(tagId, one)?.valueint);
  const next = {
    ...item,
    startdate: isPart && item.startdate < stay.arrival ? stay.arrival : moved(item.startdate, 'arrival'),
    enddate: isPart && item.enddate > stay.departure ? stay.departure : moved(item.enddate, 'departure'),
    invoiceenddate: moved(item.invoiceenddate, 'departure'),
    baseprice: is && was === item.baseprice ? round(is) : item.baseprice,
  };
  const isSame =
    next.startdate === item.startdate && next.enddate === item.enddate && next.baseprice === item.baseprice;
  return isSame && hasBorderNight(next) === hasBorderNight(item) ? next : calculateInvoiceItem(next);
}
