import { type AddressRecord, LabelValueType, ModuleId } from './label.model.ts';

// What the label editor says at its fields, and the server with a refusal.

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

/** What ends a placeholder or its name, in a text or in HTML, can't stand in it either. */
export const isReserved = (placeholder: string): boolean =>
  /[[\]:<>]/.test(placeholder) || reservedPlaceholders.includes(placeholder.trim().toLowerCase());

/** An address that says where it is needs its identifier. */
export function checkAddress(address: AddressRecord): boolean {
  const { addressIdent, buildingName, streetAddress1, city, state, postal, countryId } = address;
  return Boolean(addressIdent) || ![buildingName, streetAddress1, city, state, postal, countryId].some(Boolean);
}

/** Of a system field, only super-administrators change these. */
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

/** What the label of the buildings starts with. */
export const buildingLabel = {
  tagName: 'Building',
  placeholderident: 'building',
  moduleId: [ModuleId.room as number],
  tagValueTypeId: LabelValueType.buildingList,
  buildingstructure: 1 as const,
};
