/*
 * Manages discount templates and their links to buildings and units. Each change is handed as a
 * function to changePrices together with the stays to come, since a discount can alter what those
 * stays cost. The form fields accept just the templates, rooms and list values that belong to the
 * caller. Saving also keeps a customer from having two default templates.
 */
import { rangeProblems, type DiscountTemplate } from '../../../src/app/rates/discount.model.ts';
import { releaseDependents } from '../../platform/dependents.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { changePrices } from '../invoices/changed-stays/changed-rates.service.ts';
import { listValues, ownListValues } from '../labels/labels.service.ts';
import { discountTemplates, ownDiscountTemplates, rates, unitDiscounts } from '../rates/rates.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { staysToCome } from '../records/records.service.ts';
import { ownRooms } from '../rooms/rooms.service.ts';

const range = field
  .group({
    startday: field.wholeNumber().titled('Start Day'),
    endday: field.wholeNumber().titled('End Day'),
    percentage: field.number(0, 100).or(0).titled('Percentage'),
    flatfee: field.number(0, 999_999_999).or(0).titled('Flat Fee'),
  })
  .must('either a percentage or a flat fee', ({ percentage, flatfee }) => !percentage !== !flatfee)
  .like({ startday: 1, endday: 7, percentage: 5, flatfee: 0 });

const form = {
  name: field.text(200).titled('Discount Template Name'),
  default: field.flag(),
  range: field.list(range, 200),
};

/**
 * The handlers get the bare id, although the field looks up the whole record to check that it is
 * the caller's own.
 */
const template = field.record(ownDiscountTemplates).map(({ id }) => id);
const structure = { buildings: field.list(field.idOf(ownListValues)), units: field.list(field.idOf(ownRooms)) };
const linkers = ['manage', 'admin'] as const;

export function addDiscounts(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  /** Checks the charges of all rooms after a change of discounts, because any room may use them. */
  const pricing = <T>(call: Omit<Call, 'sent'>, make: () => T) => {
    // Collects all rooms of the caller, not just those linked to the changed template.
    const units = ownRooms.list(call).map(({ id }) => id);
    return changePrices(server, call, staysToCome(call, units), make);
  };
  // The rates field is the number of rates that use the template, or null instead of 0.
  server.post('/rateTemplate/getDiscountTemplates', ['invoices', ...linkers], (call) => ({
    discountTemplates: ownDiscountTemplates.list(call).map(({ id, name, ...stored }): DiscountTemplate => ({
      discounttemplateId: id,
      discountemplatename: name,
      default: stored.default,
      range: stored.range,
      rates: rates(store).by('discounttemplateId', id).length || null,
    })),
  }));

  unlimited.post('/rateTemplate/addDiscountTemplate', 'invoices', form, (call) =>
    pricing(call, () => {
      // Must run before the insert. Afterwards, the new template would itself be found as a
      // default and lose that role at once.
      prepareSave(call);
      return { discounttemplateId: discountTemplates(store).insert({ ...call.sent, customerId: call.customer.id }).id };
    }),
  );

  const updated = { discounttemplateId: template, ...form };
  unlimited.post('/rateTemplate/updateDiscountTemplate', 'invoices', updated, (call) => {
    const { discounttemplateId, ...fields } = call.sent;
    return pricing(call, () => {
      // If this template already is the default and stays so, it is reset here for a moment, and
      // the update below sets it again.
      prepareSave(call);
      discountTemplates(store).update(discounttemplateId, fields);
      return { discounttemplateId };
    });
  });

  const deleted = { discounttemplateIds: field.list(template) };
  unlimited.post('/rateTemplate/deleteDiscountTemplates', 'invoices', deleted, (call) =>
    pricing(call, () => {
      for (const gone of call.sent.discounttemplateIds) {
        // The default can't be deleted, because rates without their own template would then have
        // none to fall back on.
        if (discountTemplates(store).get(gone)?.default) throw new Refusal(400, isDefault);
        // Releases what refers to the template while it still exists, so that nothing points to a
        // removed one.
        releaseDependents(store, 'discount template', gone);
        discountTemplates(store).remove(gone);
      }
      return call.sent;
    }),
  );

  const structures = field.list({ discounttemplateId: template, ...structure });
  unlimited.post('/rateTemplate/addLinkedStructure', linkers, { structures }, (call) =>
    pricing(call, () => link(call, call.sent.structures)),
  );
  // Unlinking is linking with null as the template, so both calls share the same steps.
  unlimited.post('/rateTemplate/deleteLinkedStructure', linkers, structure, (call) =>
    pricing(call, () => link(call, [{ ...call.sent, discounttemplateId: null }])),
  );
}

const isDefault =
  'Rates without their own discount template use this one. Make another template the default first, or turn off "Default".';

/** Checks the ranges. If the template becomes the default, the former default loses that role. */
function prepareSave(call: Call<typeof form>): void {
  const { sent, store } = call;
  // Only the first problem is reported, and an empty list counts as one.
  const [problem] = sent.range.length ? rangeProblems(sent.range) : ['Add atleast one discount range'];
  if (problem) throw new Refusal(400, problem);
  // Saving a template that isn't the default leaves the present default alone.
  if (sent.default)
    for (const { id } of ownDiscountTemplates.by(call, 'default', 1))
      discountTemplates(store).update(id, { default: 0 });
}

type Linked = Sent<typeof structure> & { discounttemplateId: number | null };

/** Links discount templates to buildings and units. If a place occurs several times, its last template counts. */
function link({ store, customer }: Omit<Call, 'sent'>, structures: Linked[]): void {
  // Turns the structures into one entry per place. A later pair replaces an earlier one in the
  // map: if unit 4 comes with template 1 and then with template 2, it gets 2.
  const templates = (places: 'buildings' | 'units') =>
    new Map(
      structures.flatMap((structure) => structure[places].map((id) => [id, structure.discounttemplateId] as const)),
    );
  // A building holds its template in its own list value, so null simply clears the link.
  for (const [id, discounttemplateId] of templates('buildings')) listValues(store).update(id, { discounttemplateId });
  for (const [roomId, discounttemplateId] of templates('units')) {
    // The old links of a room go first, so it ends up with one at most. With null as the template,
    // it is left without a link.
    for (const { id } of unitDiscounts(store).by('roomId', roomId)) unitDiscounts(store).remove(id);
    if (discounttemplateId) unitDiscounts(store).insert({ customerId: customer.id, roomId, discounttemplateId });
  }
}
