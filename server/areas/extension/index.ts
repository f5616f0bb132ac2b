/*
 * Keeps, for each customer, which labels the browser extension fills, with which page selectors
 * and in which order, and which default values imported rooms get. The settings pages read both
 * through listing endpoints, and save checks the chosen labels against those that can currently be
 * written. Labels are handled per module, so the same label can be set up separately for buildings
 * and for rooms.
 */
import type { ExtensionSelectorOption } from '../../../src/app/administration/extension/extension-config.model.ts';
import { type LabelValue, LabelValueType, ModuleId } from '../../../src/app/labels/label.model.ts';
import type { Area } from '../../platform/area.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { writableLabels } from '../labels/labels.service.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { acceptedLabels, labelValues } from '../records/label-values.service.ts';

interface UsedLabel extends OwnedRecord {
  tagId: number;
  /** The module for which the label is used. A label can belong to buildings and to rooms. */
  moduleId: number;
  tagOrder: number;
  /**
   * CSS selectors for the label. The form accepts only those offered in selectorOptions.
   */
  selectorList: string[];
}

const usedLabels = (store: Store) => store.collection<UsedLabel>('extensionLabels');
// Ties these rows to their label through tagId, so that deleting a label takes its rows along.
foreignKey('label', usedLabels, inField('tagId'), 'remove');

/** The default label values for imported rooms. */
const roomDefaults = (store: Store) => store.collection<OwnedRecord & { labels: LabelValue[] }>('extensionDefaults');
holdsLabelValues(roomDefaults);

/**
 * Flattens the table into one option per selector. The type id is the position of the name,
 * counted from 1: both selectors of "Property name" get 1, and "Phone" gets 7. Inserting a name in
 * the middle would therefore renumber the ones after it.
 */
const selectorOptions = Object.entries({
  'Property name': ['[itemprop="name"]', 'h1.property-name'],
  Address: ['[itemprop="streetAddress"]', 'address'],
  Description: ['[itemprop="description"]'],
  Amenities: ['[itemprop="amenityFeature"]', '.amenities li'],
  Floor: ['[itemprop="floorLevel"]'],
  Size: ['[itemprop="floorSize"]'],
  Phone: ['a[href^="tel:"]'],
}).flatMap(([selectorName, selectors], index): ExtensionSelectorOption[] =>
  selectors.map((selector) => ({ extensionSelectorTypeId: index + 1, selector, selectorName })),
);

/**
 * At least one label must be selected, because a length of 0 fails the test. The defaults may be
 * left out, and save then doesn't touch them.
 */
const form = {
  selectedLabels: field
    .list({
      tagId: field.id(),
      moduleId: field.oneOf([ModuleId.room, ModuleId.building]),
      tagOrder: field.wholeNumber(),
      selectorList: field.list(field.oneOf(selectorOptions.map(({ selector }) => selector)), 100),
    })
    .must('at least one', ({ length }) => length),
  labelDefaults: labelValues.ifSent(),
};

/** The settings of the browser extension that imports buildings. The extension itself is another program. */
export const extensionArea: Area = {
  name: 'extension',
  setUp(server) {
    server.post('/extension/getExtensionLabels', 'admin', (call) => ({
      building: listedLabels(call, ModuleId.building),
      room: listedLabels(call, ModuleId.room),
    }));
    server.post('/extension/getSelectorOptions', 'admin', () => selectorOptions);
    // A customer who has never saved defaults gets an empty list.
    server.post('/extension/getExtensionLabelDefaults', 'admin', ({ store, customer }) => ({
      room: roomDefaults(store).by('customerId', customer.id)[0]?.labels ?? [],
    }));
    unlimitedUsers(server).post('/extension/saveExtensionLabels', 'admin', form, save);
  },
  // Puts the first writable label of each module in use, if there is one. The selector list starts
  // empty.
  sample({ store }) {
    for (const moduleId of [ModuleId.building, ModuleId.room]) {
      const [first] = writableLabels(store, 1, moduleId);
      if (first) usedLabels(store).insert({ customerId: 1, moduleId, tagId: first.id, tagOrder: 0, selectorList: [] });
    }
  },
};

/**
 * Turns the key of a value type into readable text: "yesNo" becomes "yes/no", and a "List" at the
 * end of a longer key becomes a separate word. An unknown id gives an empty text.
 */
const typeName = (id: number): string =>
  (Object.entries(LabelValueType).find(([, typeId]) => typeId === id)?.[0] ?? '')
    .replace('yesNo', 'yes/no')
    .replace('List', ' list');

/** The labels that the extension can fill. Those in use come first, in their order. */
function listedLabels({ store, customer }: Call, moduleId: number) {
  const used = usedLabels(store)
    .by('customerId', customer.id)
    .filter((label) => label.moduleId === moduleId);
  // The sort puts active labels first and orders them by tagOrder. Inactive ones compare as equal
  // and keep the order of writableLabels. Labels with the orders 2, none and 0 come out as 0, 2,
  // none.
  return writableLabels(store, customer.id, moduleId)
    .map(({ id, tagName, tagValueTypeId }) => {
      const { tagOrder, selectorList = [] } = used.find(({ tagId }) => tagId === id) ?? {};
      // Tests for undefined because 0 is a valid order. The first label in use would otherwise
      // count as inactive.
      const extensionActive = Number(tagOrder !== undefined);
      return {
        tagId: id,
        moduleId,
        tagName,
        valueTypeName: typeName(tagValueTypeId),
        extensionActive,
        selectorList,
        tagOrder,
      };
    })
    .sort((a, b) => b.extensionActive - a.extensionActive || (a.tagOrder ?? 0) - (b.tagOrder ?? 0));
}

function save(call: Call<typeof form>) {
  const { store, sent } = call;
  const customerId = call.customer.id;
  for (const { id } of usedLabels(store).by('customerId', customerId)) usedLabels(store).remove(id);
  for (const used of sent.selectedLabels) {
    // A label may have been deleted or changed since the page was opened, so each one is checked
    // again for its own module before it is stored.
    if (!writableLabels(store, customerId, used.moduleId).some(({ id }) => id === used.tagId))
      throw new Refusal(400, "One of the labels can't be filled any more");
    usedLabels(store).insert({ ...used, customerId });
  }
  if (sent.labelDefaults) {
    // On the first save there is no row yet, so an empty one is inserted. The update below then
    // has an id and a list of earlier values in both cases.
    const before =
      roomDefaults(store).by('customerId', customerId)[0] ?? roomDefaults(store).insert({ customerId, labels: [] });
    // acceptedLabels gets the earlier values as well as the sent ones, and what it returns becomes
    // the new list.
    roomDefaults(store).update(before.id, { labels: acceptedLabels(call, before.labels, sent.labelDefaults) });
  }
  return { status: 'saved' };
}
