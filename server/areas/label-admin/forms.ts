/*
 * Describes the fields that a label may be sent with, including their limits and the titles for
 * messages. The common part is shared by ordinary labels and by those that describe a list's
 * entries, and the full form extends it. Ids of labels, groups, views and companies are resolved
 * through the sender's own records. The forms are built once when the module loads, so the lists
 * they read must be ready by then.
 */
import { type AddressRecord, type Label, LabelValueType } from '../../../src/app/labels/label.model.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { addressFields } from '../core/countries.service.ts';
import { moduleNames, ownLabelGroups, ownLabels, ownLabelViews } from '../labels/labels.service.ts';
import { guestTypes, labelMetadata, systemFields } from './lists.ts';

/**
 * One definition is shared by the type ids below, which are accepted as ids and not looked up in a
 * list.
 */
const code = field.id().optional();
const otherLabel = field.idOf(ownLabels).optional();

/**
 * The endpoints receive the stored label under this field, although the request sends its id as
 * tagId.
 */
export const label = field.record(ownLabels).sentAs('tagId');

export const color = field.color().optional();

/**
 * With satisfies, the compiler compares the fields with AddressRecord but keeps their exact types
 * for the forms that use them.
 */
const addressForm = { addressIdent: field.text(200).optional(), ...addressFields } satisfies FieldsOf<AddressRecord>;
export const address = field.group(addressForm).optional();

/** The fields of all labels, including those that describe a building. */
export const commonForm = {
  tagName: field.text(100).titled('Name'),
  placeholderident: field.text(100).titled('Placeholder'),
  tagValueTypeId: field.oneOf<number>(Object.values(LabelValueType)).titled('Value Type'),
  tagGroupId: field.idOf(ownLabelGroups).optional().titled('Label Group'),
  labelViewIds: field.list(field.idOf(ownLabelViews)).titled('Label View'),
  active: field.flag(),
  readonly: field.flag(),
  importantField: field.flag(),
};

/**
 * The names listed at the end are parts of a label that this form doesn't accept. Some are set
 * elsewhere: saveLabel works out the order and takes customerId from the user. Module ids are
 * converted because Object.keys returns texts, while labels store numbers.
 */
export const labelForm = {
  ...commonForm,
  moduleId: field.list(field.oneOf(Object.keys(moduleNames).map(Number)), 20).titled('Module'),
  updateGuestDisplay: field.flag(),
  showInGuestRow: field.flag(),
  color,
  systemTag: field.flag(),
  refsystemfieldId: field.choice(systemFields, 'refsystemfieldId', 'systemFieldName').optional(),
  buildingstructure: field.flag(),
  address,
  isguestinstance: field.flag(),
  guestinstancetypeId: field.choice(guestTypes, 'guestinstancetypeId', 'guestinstancetypeName').optional(),
  contactTypeId: field.choice(labelMetadata.contactTypes, 'contacttypeId', 'contacttypename').optional(),
  companyTypeId: field.choice(labelMetadata.companyTypes, 'companytypeId', 'companytypeName').optional(),
  isFunctionalLabel: field.flag(),
  functionallabeltypeId: code,
  rateTypeId: code,
  rateSubTypeId: code,
  expense: field.flag(),
  priceTypeId: code,
  priceTypeLabelId: otherLabel,
  companyId: field.idOf(ownCompanies).optional(),
  startDateArrival: field.flag(),
  startDateLabelId: otherLabel,
  endDateDeparture: field.flag(),
  endDateLabelId: otherLabel,
} satisfies FieldsOf<
  Label,
  | 'tagId'
  | 'tagGroupName'
  | 'order'
  | 'moduleNames'
  | 'values'
  | 'addInfo'
  | 'additionalInfo'
  | 'syncstatus'
  | 'customerId'
>;

/**
 * Sent along when a label is added. The infolabel decides whether a restored label already has the
 * field.
 */
export const infoFieldForm = {
  infolabel: field.text(100).titled('Label'),
  placeholderident: field.text(100).titled('Placeholder'),
};
