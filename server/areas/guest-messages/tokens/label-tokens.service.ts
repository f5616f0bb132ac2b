/*
 * Fills placeholders for the customer's own labels and lists them for the placeholder menus. A
 * placeholder is resolved in two steps: `named` finds the label by its identifier, then
 * labelValueOf finds the value on the records of the letter. If a detail follows the colon,
 * detailOf continues from that value to the contact or company it points to, using the same tables
 * as the ordinary guest and company placeholders.
 */
import { LabelValueType as type, ModuleId, type LabelValue } from '../../../../src/app/labels/label.model.ts';
import type { PlaceholderGroup } from '../../../../src/app/placeholders/placeholder.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { companies } from '../../companies/companies.service.ts';
import { customerLabels, labels, type StoredLabel } from '../../labels/labels.service.ts';
import { identOf } from '../../labels/texts.service.ts';
import { shownValue } from '../../records/label-values.service.ts';
import { contacts } from '../../records/records.service.ts';
import type { About, TokenGroup } from '../render.service.ts';
import { buildingAbout, companyTable, personTable } from './record-tokens.ts';

/** The value of a label on the option, stay, contact, room, company or building: the first one that has it. */
export function labelValueOf(store: Store, tagId: number, about: About): LabelValue | undefined {
  const { option, stay, contact, room } = about;
  const company = companies(store).get(contact?.companyId ?? 0);
  // The order decides which value wins: a label set on both the stay and the contact gives the
  // stay's value. The building comes last.
  const held = [option, stay, contact, room, company].flatMap((record) => record?.labels ?? []);
  return [...held, ...(buildingAbout(store, about)?.additionalInfo ?? [])].find((value) => value.tagId === tagId);
}

/**
 * Placeholders for labels, such as "[label.parking_space]". If the value is a contact or company, one of its fields or labels
 * can follow: "[label.employer:city]".
 */
export function labelTokens(store: Store): TokenGroup {
  const named = (ident: string, { customer }: About) =>
    labels(store)
      .by('customerId', customer.id)
      .find((label) => identOf(label) === ident);

  const inWords = (label: StoredLabel, value: LabelValue | undefined) =>
    shownValue(store, value, label.tagValueTypeId) ?? '';

  const detailOf = (value: LabelValue | undefined, detail: string, about: About): string => {
    const contact = contacts(store).get(value?.valuecontact ?? 0);
    const company = companies(store).get(value?.valuecompany ?? 0);
    const people = personTable(store);
    // Fields go before labels, so a label with the identifier "city" can't be reached on a contact
    // or company through the colon. Object.hasOwn keeps out names that every object inherits, such
    // as "constructor". For "employer:city" with a company as the value, the company table gives
    // its city.
    if (contact && Object.hasOwn(people, detail)) return String(people[detail]![1](contact) ?? '');
    if (company && Object.hasOwn(companyTable, detail)) return String(companyTable[detail]![1](company) ?? '');
    // Looks for the detail as a label on the contact or company itself. It goes one level deep: a
    // further colon isn't followed.
    const [label, holder] = [named(detail, about), contact ?? company];
    if (!label || !holder) return '';
    return inWords(
      label,
      holder.labels.find(({ tagId }) => tagId === label.id),
    );
  };

  return {
    name: 'label',
    offers: (asker) => [
      { title: 'Labels', values: entries(asker, ofRecords, (token) => `[${token}]`) },
      { title: 'Option Info', values: entries(asker, [ModuleId.option], (token) => `[${token}]`) },
    ],
    conditions: (asker) => [
      { title: 'Labels', values: entries(asker, ofRecords, (token) => `[if|${token}] [else] [endif]`) },
    ],
    fill(field, about) {
      const [ident, detail] = field.split(':');
      const label = named(ident!, about);
      // Undefined means that the customer has no such label. A known label without a value still
      // gives a string.
      if (!label) return undefined;
      const value = labelValueOf(store, label.id, about);
      return detail ? detailOf(value, detail, about) : inWords(label, value);
    },
  };
}

const ofRecords = [ModuleId.stay, ModuleId.contact, ModuleId.room, ModuleId.company, ModuleId.building];
const files: number[] = [type.image, type.document];

/**
 * Inactive labels, images and documents aren't offered, but `named` doesn't filter by these, so it
 * still finds such a label if a text names it. One matching module is enough: a label for stays
 * and options appears under both headings.
 */
function entries({ store, user }: Asker, modules: number[], written: (token: string) => string): PlaceholderGroup[] {
  return customerLabels(store, user.customerId)
    .filter((label) => label.active && !files.includes(label.tagValueTypeId))
    .filter(({ moduleId }) => moduleId.some((module) => modules.includes(module)))
    .map((label) => ({
      title: label.tagName,
      tagName: label.tagName,
      tagValueTypeId: label.tagValueTypeId,
      value: written(`label.${identOf(label)}`),
      module: label.moduleId.includes(ModuleId.room) ? [1, 2, 3, 5, 6] : [1, 2, 3, 6],
    }));
}
