/*
 * Builds the constant lists that the administration pages offer for choice, from names written
 * here and from lists of other modules. They are computed once, when the module loads, and hold
 * nothing that belongs to a customer.
 */
import {
  blockedFields,
  type LabelMetadata,
  leaseFields,
  type SystemField,
} from '../../../src/app/labels/label.model.ts';
import { standardFieldCaption, standardFields } from '../../../src/app/labels/visibility/visibility.model.ts';
import { numbered } from '../../platform/lists.ts';
import { companyTypes } from '../companies/companies.service.ts';
import { moduleNames } from '../labels/labels.service.ts';
import { contactTypes } from '../records/records.service.ts';
import { countries } from '../core/countries.service.ts';

/** The kinds of stays on whose form a label can appear. */
export const guestTypes = numbered('guestinstancetypeId', 'guestinstancetypeName', [
  'Single',
  'Master',
  'Child',
  'Single, Master and Child',
  'Single and Master',
  'Single and Child',
  'Master and Child',
]);

/**
 * The ids follow from the order of the names: "List" is fourth and has the type 4. Stored labels
 * refer to these numbers, so a new name belongs at the end; one in the middle would shift the
 * types after it.
 */
const valueTypes = numbered('tagValueTypeId', 'tagValueTypeName', [
  'Yes/No',
  'Text',
  'Number',
  'List',
  'Building List',
  'Email',
  'Phone',
  'Date',
  'User',
  'Contact',
  'Image',
  'Company',
  'Document',
]);

/**
 * The standard fields bring their own ids. The four dates take theirs from leaseFields and
 * blockedFields.
 */
export const systemFields: SystemField[] = [
  ...standardFields.map((field) => ({
    refsystemfieldId: field.standardFieldId,
    systemFieldName: standardFieldCaption(field),
  })),
  { refsystemfieldId: leaseFields.start, systemFieldName: 'Lease Start Date' },
  { refsystemfieldId: leaseFields.end, systemFieldName: 'Lease End Date' },
  { refsystemfieldId: blockedFields.from, systemFieldName: 'Blocked From Date' },
  { refsystemfieldId: blockedFields.until, systemFieldName: 'Blocked Until Date' },
];

/**
 * Object.entries returns the keys of moduleNames as strings, so Number turns "4" back into 4.
 */
export const labelMetadata: LabelMetadata = {
  modules: Object.entries(moduleNames).map(([id, moduleName]) => ({ moduleId: Number(id), moduleName })),
  valueTypes,
  guestTypes,
  contactTypes,
  companyTypes,
  functionalLabelTypes: [{ functionallabeltypeId: 1, functionalLabelTypeName: 'Financial Label' }],
  countries,
};
