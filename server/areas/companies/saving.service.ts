/*
 * Applies changes to a stored company. The checks of parent, discount and labels come first, so a
 * refusal leaves the company as it was; then the record is updated and the difference goes to the
 * history.
 */
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { writeChanges } from '../history/history.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { acceptedLabels } from '../records/label-values.service.ts';
import { companies, type Company, ownCompanies } from './companies.service.ts';
import { companyForm } from './company-form.ts';

export function changeCompany(asker: Asker, before: Company, changes: Partial<Omit<Company, 'id'>>): Company {
  const { store } = asker;
  // The default applies only to undefined: a form without the field keeps the parent, while a sent
  // null removes it.
  const { parentCompanyId = before.parentCompanyId } = changes;
  ownCompanies.checkChoice(asker, parentCompanyId, before.parentCompanyId);
  if (belongsTo(store, parentCompanyId, before.id))
    throw new Refusal(400, "A company can't belong to itself or to one of its own companies");
  if (companyLimit(asker) && discountOf(before) !== discountOf({ ...before, ...changes }))
    throw new Refusal(403, "You can't change the discount of your own company");
  const labels = acceptedLabels(asker, before.labels, changes.labels ?? before.labels);
  // `labels` comes last, so the accepted labels replace those that were sent.
  const after = companies(store).update(before.id, { ...changes, labels });
  writeChanges(asker, 'company', companyForm, before, after);
  return after;
}

/**
 * Comparing as JSON compares the lists by content. A missing amount equals null and a missing list
 * equals an empty one, but the order of the ids counts.
 */
const discountOf = ({ discountAmount, discountRateTypes = [] }: Omit<Company, 'id'>) =>
  JSON.stringify([discountAmount ?? null, discountRateTypes]);

/** Whether a company is `above` itself or one of its subsidiaries. */
function belongsTo(store: Store, id: number | null | undefined, above: number): boolean {
  // If 3 belongs to 2 and 2 to 1, asking for 3 below 1 climbs two steps and gives true.
  return !!id && (id === above || belongsTo(store, companies(store).get(id)?.parentCompanyId, above));
}
