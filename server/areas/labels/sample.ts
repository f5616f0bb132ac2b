/*
 * Fills the store with sample labels for customer 1, from the tables at the top. Groups and labels
 * come first, since list values, the label view, the buildings and the visibility rules all need
 * their ids. Later steps find labels by name and take the first match, so renaming a sample means
 * changing those lookups too.
 */
import { LabelValueType as type, ModuleId as module } from '../../../src/app/labels/label.model.ts';
import { standardFields } from '../../../src/app/labels/visibility/visibility.model.ts';
import type { Server } from '../../platform/server.ts';
import { labelGroups, labels, labelViews, listValues, type StoredLabel } from './labels.service.ts';
import { customerSystemLabels, systemLabelLinks } from './system-labels.service.ts';
import { fieldRules, panelRules } from './visibility.service.ts';

/**
 * `more` overrides the defaults that every sample label gets. Since `choices` comes after it, a
 * list without overrides needs an empty object in between, as "View" has.
 */
type Sample = [name: string, valueType: number, modules: number[], more?: Partial<StoredLabel>, choices?: string[]];

/**
 * Spread into a sample, so that a label can add members of its own. "Group Leader" adds
 * `guestinstancetypeId` 2, which is "Master" among the kinds of stay.
 */
const onStay = { isguestinstance: 1 };
/** A label that is put on records from lists and isn't a field of the form. */
const chip = { updateGuestDisplay: 0 };

/**
 * The position of a key is the order of its group, so "Stay" is 1 and "Person" is 2. Labels are
 * numbered in the same way within their group.
 */
const groups: Record<string, Sample[]> = {
  Stay: [
    ['Purpose of Stay', type.list, [module.stay], onStay, ['Business', 'Leisure', 'Study', 'Relocation', 'Medical']],
    ['Parking', type.yesNo, [module.stay], onStay],
    ['Parking Space', type.text, [module.stay], onStay],
    ['Number of Adults', type.number, [module.stay], { ...onStay, importantField: 1 }],
    ['Pet', type.list, [module.stay], onStay, ['None', 'Cat', 'Dog', 'Other']],
    ['Deposit Due', type.date, [module.stay], onStay],
    ['Group Leader', type.contact, [module.stay], { ...onStay, guestinstancetypeId: 2 }],
    ['Key Handover Photo', type.image, [module.stay], onStay],
    ['Signed Lease', type.document, [module.stay], onStay],
  ],
  Person: [
    ['VIP', type.yesNo, [module.stay], { color: '#8a4b00', showInGuestRow: 1 }],
    ['Allergies', type.text, [module.stay]],
    ['Assistant E-mail', type.email, [module.stay]],
    ['Emergency Phone', type.phone, [module.stay], { importantField: 1 }],
    ['Account Manager', type.user, [module.stay]],
    ['Employer', type.company, [module.stay]],
  ],
  Room: [
    ['Building', type.buildingList, [module.room], { buildingstructure: 1 }],
    ['Floor', type.number, [module.room, module.stay], { ...onStay, readonly: 0 }],
    ['View', type.list, [module.room], {}, ['Harbour', 'City', 'Courtyard']],
    ['Accessible', type.yesNo, [module.room]],
  ],
  Company: [
    ['Contract Until', type.date, [module.company]],
    ['Preferred Partner', type.yesNo, [module.company]],
  ],
  Tasks: [
    ['Urgent', type.yesNo, [module.task], { ...chip, color: '#ba1a1a' }],
    ['Needs Parts', type.yesNo, [module.task], { ...chip, color: '#6d5389' }],
  ],
  Marks: [
    ['Late Arrival', type.yesNo, [module.stay], { ...chip, ...onStay, color: '#0b6e6e' }],
    ['Early Check-in', type.yesNo, [module.stay], { ...chip, ...onStay, color: '#2563ae' }],
    ['Do Not Disturb', type.yesNo, [module.stay], { ...chip, ...onStay, color: '#ba1a1a' }],
  ],
  Booking: [
    [
      'Booking Source',
      type.list,
      [module.stay],
      { ...onStay, readonly: 1 },
      ['Website', 'Phone', 'Walk-in', 'Agency', 'Fax'],
    ],
  ],
  Option: [
    ['Discount Agreed', type.yesNo, [module.option]],
    ['Agreed By', type.user, [module.option]],
  ],
  'Work Order': [
    ['Cost Estimate', type.number, [module.task]],
    ['Contractor', type.company, [module.task]],
  ],
};

/**
 * A parent must stand above its children, because its id is looked up while the list is being
 * inserted.
 */
const buildingTree: [name: string, street: string, parent?: string][] = [
  ['Harbour Campus', '1 Harbour Walk'],
  ['Lighthouse', '3 Harbour Walk', 'Harbour Campus'],
  ['Boathouse', '5 Harbour Walk', 'Harbour Campus'],
  ['Midtown', '220 West 31st Street'],
  ['Midtown North', '222 West 31st Street', 'Midtown'],
];

/**
 * Everything is inserted without looking for existing samples, so a second call on the same store
 * would add them all again.
 */
export function addSampleLabels(server: Server): void {
  const { store } = server;
  const customerId = 1;
  Object.entries(groups).forEach(([tagGroupName, samples], groupOrder) => {
    const group = labelGroups(store).insert({ customerId, tagGroupName, order: groupOrder + 1 });
    samples.forEach(([tagName, tagValueTypeId, moduleId, more, choices = []], order) => {
      // The placeholder name is in lower case with each run of other characters as one underscore:
      // "Early Check-in" becomes "early_check_in". `more` is spread last, which is how `chip`
      // turns `updateGuestDisplay` from 1 to 0.
      const label = labels(store).insert({
        customerId,
        tagName,
        placeholderident: tagName.toLowerCase().replace(/\W+/g, '_'),
        tagGroupId: group.id,
        order: order + 1,
        moduleId,
        tagValueTypeId,
        active: 1,
        updateGuestDisplay: 1,
        labelViewIds: [],
        ...more,
      });
      // Each choice refers to its label by id, so it can only be inserted after the label. Labels
      // without choices skip this through the empty default.
      choices.forEach((valuename, index) =>
        listValues(store).insert({ customerId, tagId: label.id, valuename, active: 1, valueOrder: index + 1 }),
      );
    });
  });

  // An inactive choice: stays that have it keep it, but nobody can choose it any more.
  listValues(store).update(listValues(store).by('valuename', 'Fax')[0]!.id, { active: 0 });

  // The view is stored first, because the labels point to it by id and not the other way round.
  const view = labelViews(store).insert({ customerId, labelviewname: 'Check-in', moduleIds: [module.stay] });
  for (const name of ['Purpose of Stay', 'Parking', 'Parking Space', 'Number of Adults', 'Emergency Phone']) {
    const label = labels(store).by('tagName', name)[0]!;
    // This sets the whole list of views. Nothing is lost, since the labels above were inserted
    // with an empty one.
    labels(store).update(label.id, { labelViewIds: [view.id] });
  }

  // The function returns every system label, switched on or not, so the slice takes the first
  // three. "No Card on File" stays off, which gives the sample both states.
  for (const { tagId } of customerSystemLabels(store, customerId).slice(0, 3)) {
    systemLabelLinks(store).insert({ customerId, tagId, color: null });
  }

  const structure = labels(store).by('tagName', 'Building')[0]!;
  // Maps the name of each inserted building to its id, for the children that follow.
  const ids = new Map<string, number>();
  buildingTree.forEach(([valuename, streetAddress1, parent], index) => {
    // The identifier consists of the capitals of the name: "Harbour Campus" gives "HC" and
    // "Midtown" gives "M". A name without capitals would give its first two letters in upper case.
    const building = listValues(store).insert({
      customerId,
      tagId: structure.id,
      valuename,
      identifier: valuename.replace(/[^A-Z]/g, '') || valuename.slice(0, 2).toUpperCase(),
      active: 1,
      valueOrder: index + 1,
      parenttagvalueId: parent ? ids.get(parent)! : null,
      address: {
        addressIdent: valuename,
        streetAddress1,
        city: 'New York',
        state: 'NY',
        postal: '10001',
        zip: '10001',
        countryId: 1,
      },
    });
    ids.set(valuename, building.id);
  });

  // The rules look up labels by name, so this has to come after all labels are stored.
  addSampleRules(server, customerId);
}

function addSampleRules({ store }: Server, customerId: number): void {
  // These numbers are places in the list of kinds of stay, where 1 is "Single" and 2 is "Master".
  const [single, master] = [1, 2];
  const options = 2;
  const [residence, student, corporate] = [2, 3, 4];
  const [owner, agent] = [3, 4];
  // Throws if no label has the name, so a misspelt sample name is noticed at once.
  const id = (name: string) => labels(store).by('tagName', name)[0]!.id;
  // The two bases supply empty lists for all criteria, so each rule below states only what it sets
  // itself.
  const anyStay = { customerId, guestinstancetypeId: [], instancetypeId: [] };
  const anyRecord = { ...anyStay, recordType: 1, tagId: [], standardfieldId: [], contacttypeId: [], statusflagId: [] };

  const leased = [residence, student, corporate];
  fieldRules(store).insert({ ...anyRecord, tagId: [id('Deposit Due'), id('Signed Lease')], instancetypeId: leased });
  // The field is found by name, so its id isn't repeated here. It must exist in `standardFields`,
  // or reading its id fails.
  const secondPhone = standardFields.find(({ standardfieldName }) => standardfieldName === 'phone2')!;
  fieldRules(store).insert({ ...anyRecord, standardfieldId: [secondPhone.standardFieldId], instancetypeId: leased });
  // Record type 2 makes this a rule for contacts, so it is narrowed by contact types and not by
  // kinds of stay.
  fieldRules(store).insert({
    ...anyRecord,
    recordType: 2,
    tagId: [id('Assistant E-mail')],
    contacttypeId: [owner, agent],
  });
  // Starts from `anyStay`, because a panel rule has no record type and no fields.
  panelRules(store).insert({
    ...anyStay,
    guestpanelsId: [options],
    guestinstancetypeId: [single, master],
    gueststatusId: [],
  });
}
