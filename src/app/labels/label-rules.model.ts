import { type AddressRecord, LabelValueType, ModuleId } from './label.model.ts';

// Error texts that the label editor shows and the server returns.

export const labelRefusals = {
  reserved: 'This Placeholder can not be used',
  taken: 'Placeholder and Name must be unique',
  address: 'Addresses must include an identifier',
  valueAddress: 'Addresses must have an identifier',
  postType: 'A label of posts is a Yes/No or a List',
  structure: 'The label for buildings must be a list of the module "Room"',
};

const reservedPlaceholders = [
  'guestid',
  'roomstreet1',
  'roomcity',
  'roomcountryname',
  'roomstate',
  'roompostal',
  'roombuildingname',
  'roomweatherincelcius',
  'tagid',
];

/** Whether a placeholder is reserved, or contains a character that marks the end of placeholders in texts or in HTML. */
export const isReserved = (placeholder: string): boolean =>
  /[[\]:<>]/.test(placeholder) || reservedPlaceholders.includes(placeholder.trim().toLowerCase());

/** An address is valid if it has an identifier or is completely empty. */
export function checkAddress(address: AddressRecord): boolean {
  const { addressIdent, buildingName, streetAddress1, city, state, postal, countryId } = address;
  return Boolean(addressIdent) || ![buildingName, streetAddress1, city, state, postal, countryId].some(Boolean);
}

/** The fields of a label with a system field that only super-administrators can change. */
export const lockedFields = [
  'tagName',
  'placeholderident',
  'active',
  'moduleId',
  'systemTag',
  'refsystemfieldId',
  'buildingstructure',
  'isguestinstance',
  'guestinstancetypeId',
  'tagValueTypeId',
  'contactTypeId',
  'companyTypeId',
  'isFunctionalLabel',
  'functionallabeltypeId',
] as const;

/** The initial values of the label that holds the buildings. */
export const buildingLabel = {
  tagName: 'Building',
  placeholderident: 'building',
  moduleId: [ModuleId.room as number],
  tagValueTypeId: LabelValueType.buildingList,
  buildingstructure: 1 as const,
};
