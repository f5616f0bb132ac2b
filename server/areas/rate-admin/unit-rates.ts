/*
 * Serves the rate grid, where one request adds, changes or deletes the rates of many units. The
 * single change requests differ only in the fields they accept, and all end in `update`. Adding,
 * changing and deleting pass through `pricing`, which finds the stays to come in the rooms and
 * runs the actual write as a callback. Overlaps are settled after all rates of a request are
 * stored.
 */
import { overlapModes, rateLimits, type OverlapMode, type RateLimit } from '../../../src/app/rates/rate.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { Field, field, partial } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { changePrices } from '../invoices/changed-stays/changed-rates.service.ts';
import { namingUnbilled } from '../invoices/room-billing/room-schedules.service.ts';
import { buildings, buildingWithParts, ownListValues, sentValue } from '../labels/labels.service.ts';
import { settleOverlaps } from '../rates/overlaps.service.ts';
import {
  ownDiscountTemplates,
  ownRateTemplates,
  ownUnitRates,
  rates,
  type StoredRate,
} from '../rates/rates.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { staysToCome } from '../records/records.service.ts';
import { ownRooms, ownRoomTypes } from '../rooms/rooms.service.ts';
import { gridRequest, groupRates, placeOf } from './grid.ts';
import {
  checkBilling,
  checkSubType,
  checkTimeFrame,
  companyField,
  presetFields,
  priceField,
  timeFrame,
} from './rate-fields.ts';
import { unitsByBuilding } from './units.ts';

/**
 * Takes over the parts of the usual record field but replaces `read`, so that an id without a rate
 * gives undefined, which `chosen` sorts out.
 */
const rate = new Field({
  ...field.record(ownUnitRates).parts,
  read: (...sent) => ownUnitRates.find(sent[2], field.id().parts.read(...sent)),
});
/** A colleague may have deleted some of these rates meanwhile. The others are still changed. */
const chosen = field
  .list(rate, 100_000)
  .must('at least one rate', ({ length }) => length)
  .map((sent) => {
    // If one of three sent rates is gone, the other two go on. Only when none is left is the
    // request refused.
    const found = sent.filter((rate) => rate !== undefined);
    if (!found.length) throw new Refusal(404, 'Somebody has deleted these rates.');
    return found;
  })
  .sentAs('rateIds');
const mode = field.choice(overlapModes, 'value', 'text').or('noOverlap').titled('Overlap Option');
/**
 * Unlike on a timeline, a price in the grid can't be negative.
 */
const price = priceField(0);
const discount = field.idOf(ownDiscountTemplates).titled('Discount Template');

/**
 * The same limits are sent under different keys: new rates use `name`, the request for changing
 * limits uses `sentAs`. The result is keyed by `name` in both cases, so it fits the stored rate.
 */
const limitFields = (spelling: 'name' | 'sentAs') =>
  Object.fromEntries(
    rateLimits.map((limit) => [
      limit.name,
      field.wholeNumber(0, 36_500).optional().titled(limit.caption).sentAs(limit[spelling]),
    ]),
  ) as Record<RateLimit['name'], Field<number | null>>;

const newRates = {
  ...presetFields,
  ...timeFrame,
  ...limitFields('name'),
  price,
  mode,
  buildings: field.list(field.idOf(ownListValues)),
  roomTypeId: field.idOf(ownRoomTypes).titled('Unit Type'),
  companyId: companyField,
  ratetemplateId: field.idOf(ownRateTemplates).optional(),
  discounttemplateId: discount.optional(),
};

type Caller = Omit<RequestCall, 'sent'>;

/** The requests of the rate grid, which read and change the rates of many units. */
export function addUnitRates(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  unlimited.post('/rateTemplate/groupRates', 'manage', gridRequest, groupRates);

  server.post('/rateTemplate/getLocations', 'manage', ({ customer }) => {
    const places = buildings(store, customer.id).map((building) => placeOf(store, building));
    // Buildings at an equal place give one entry. The JSON text serves as the key, because a Map
    // would treat two equal objects as different.
    return { locations: [...new Map(places.map((place) => [JSON.stringify(place), place])).values()] };
  });

  server.post('/tagging/getBuildingsFromBuildingStructureExtern', 'manage', ({ customer }) =>
    buildings(store, customer.id).map(sentValue),
  );

  /** After a price change, reports charges that guests of these rooms already have for later days. */
  const pricing = <T>(call: Caller, rooms: (number | null)[], make: () => T) => {
    // The stays are looked up before `make` runs. All writing belongs into `make`, as it is what
    // changePrices carries out.
    const concerned = staysToCome(call, rooms);
    return namingUnbilled(call, concerned, () => changePrices(server, call, concerned, make));
  };
  const change = (call: Caller & { sent: Change }) =>
    pricing(
      call,
      call.sent.chosen.map(({ roomId }) => roomId),
      () => update(call),
    );

  unlimited.post('/rateTemplate/addRates', 'manage', newRates, (call) => {
    // Takes all units of the type, also those outside the chosen buildings. Which of them get a
    // rate is decided in addRates.
    const units = ownRooms.by(call, 'roomTypeId', call.sent.roomTypeId);
    return pricing(
      call,
      units.map(({ id }) => id),
      () => addRates(call),
    );
  });

  // Each of these fields may be missing, so that a user can move the end date, for example, and
  // leave the rest as it is.
  const moved = { chosen, mode, ...partial({ ...timeFrame, price, companyId: companyField }) };
  unlimited.post('/rateTemplate/updateRates', 'manage', moved, change);
  unlimited.post('/rateTemplate/updatePrice', 'manage', { chosen, price }, change);
  unlimited.post('/rateTemplate/updateMinMaxDayDown', 'manage', { chosen, ...partial(limitFields('sentAs')) }, change);
  unlimited.post('/rateTemplate/addDiscountToRate', 'manage', { chosen, discounttemplateId: discount }, change);
  for (const operation of ['addCompanyToRate', 'updateCompany'])
    unlimited.post(`/rateTemplate/${operation}`, 'manage', { chosen, companyId: companyField }, change);

  // The null is added here because the request sends only the rates. `update` looks at the keys,
  // so a null counts as a change and clears the discount.
  unlimited.post('/rateTemplate/deleteDiscountFromRate', 'manage', { chosen }, (call) =>
    change({ ...call, sent: { ...call.sent, discounttemplateId: null } }),
  );
  unlimited.post('/rateTemplate/deleteCompanyFromRate', 'manage', { chosen }, (call) =>
    change({ ...call, sent: { ...call.sent, companyId: null } }),
  );

  unlimited.post('/rateTemplate/deleteRates', 'manage', { chosen }, (call) => {
    const { chosen } = call.sent;
    return pricing(
      call,
      chosen.map(({ roomId }) => roomId),
      () => {
        for (const { id } of chosen) rates(store).remove(id);
        return { count: chosen.length };
      },
    );
  });
}

/** Creates a rate for each unit of the type. If a building has no such units, those of its parts get a rate. */
function addRates(call: Call<typeof newRates>) {
  const { store, customer } = call;
  const { buildings, roomTypeId, mode, ...fields } = call.sent;
  checkTimeFrame(fields);
  checkBilling(store, fields);
  // A unit's rate has no stay. The sub type must follow `fields`, so that it replaces the sent
  // one.
  const rate = { ...fields, ...checkSubType(fields), customerId: customer.id, stayId: null };
  const standing = unitsByBuilding(call, roomTypeId);
  // The set keeps a building from counting twice. If 4 has no such units but the parts 5 and 6,
  // choosing 4 and 5 gives 4, 5 and 6. Without the set, the units of 5 would get two rates that
  // clash.
  const meant = new Set(buildings.flatMap((id) => (standing.has(id) ? id : buildingWithParts(store, customer.id, id))));
  const added = [...meant]
    .flatMap((id) => standing.get(id) ?? [])
    .map(({ id }) => rates(store).insert({ ...rate, roomId: id }));
  // Also reached if the list of buildings is empty. Nothing has been inserted then.
  if (!added.length) throw new Refusal(400, 'The chosen buildings have no unit of this type');
  settleOverlaps(store, added, mode);
  return { count: added.length };
}

type Change = Partial<StoredRate> & { chosen: StoredRate[]; mode?: OverlapMode };

function update(call: Omit<Call, 'sent'> & { sent: Change }) {
  // `mode` is taken out together with `chosen`, as neither is a value of the rate. An overlap
  // option alone is therefore no change.
  const { chosen, mode = 'noOverlap', ...changes } = call.sent;
  if (!Object.keys(changes).length) throw new Refusal(400, 'Choose what you want to change');
  // Collects the rates whose overlaps need settling, which waits until all are updated. Otherwise
  // a rate could clash with the old dates of another chosen one.
  const moved = chosen.flatMap((before) => {
    const rate = rates(call.store).update(before.id, changes);
    // Checks the updated rate and not the sent values, because a request may hold only one of the
    // two dates.
    checkTimeFrame(rate);
    // A change of price or limits can't create an overlap, so it isn't refused because of an old
    // one. With "shorten", all chosen rates are settled, even if their dates stay the same.
    return (['startdate', 'enddate', 'companyId'] as const).some((name) => rate[name] !== before[name]) ||
      mode === 'shorten'
      ? rate
      : [];
  });
  settleOverlaps(call.store, moved, mode);
  // Counts all chosen rates, not just those that were settled.
  return { count: chosen.length };
}
