/*
 * Builds the fixed choices that label forms need and gathers them in one object when the module is
 * loaded. Value types, kinds of stay and countries get their ids from their places in a list,
 * counted from 1. Reordering or removing an entry would therefore change the meaning of ids that
 * are already stored.
 */
import type { LabelMetadata } from '../../../src/app/labels/label.model.ts';
import { companyTypes } from '../companies/companies.service.ts';
import { contactTypes } from '../records/records.service.ts';
import { moduleNames } from './labels.service.ts';

/** What the kind of stay on a label means for its form. */
export const guestTypes = [
  'Single',
  'Master',
  'Child',
  'Single, Master and Child',
  'Single and Master',
  'Single and Child',
  'Master and Child',
].map((guestinstancetypeName, index) => ({ guestinstancetypeId: index + 1, guestinstancetypeName }));

/**
 * Ids follow the order: "Yes/No" is 1 and "Date" is 8. They must agree with the value types that
 * labels are stored with.
 */
const valueTypes = [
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
].map((tagValueTypeName, index) => ({ tagValueTypeId: index + 1, tagValueTypeName }));

// An id is a place in this list: new countries are added at its end.
const countryCodes =
  'US CA MX GB IE DE FR IT ES PT NL BE LU CH AT DK SE NO FI IS PL CZ SK HU SI HR RS BA ME MK AL GR CY MT BG RO MD UA BY LT LV EE ' +
  'TR GE AM AZ IL PS LB JO SY IQ IR SA AE QA KW BH OM YE EG LY TN DZ MA EH SD SS ET ER DJ SO KE UG TZ RW BI CD CG GA GQ CM CF TD ' +
  'NE NG BJ TG GH CI LR SL GN GW SN GM MR ML BF CV ST AO ZM ZW MW MZ BW NA ZA LS SZ MG MU SC KM IN PK BD LK NP BT MV AF TM UZ TJ ' +
  'KG KZ MN CN HK MO TW KR KP JP TH VN LA KH MM MY SG BN ID TL PH AU NZ PG FJ SB VU WS TO TV KI NR MH FM PW BR AR CL PE CO VE EC ' +
  'BO PY UY GY SR GT BZ SV HN NI CR PA CU JM HT DO BS BB TT AG DM GD KN LC VC AD MC SM LI VA RU PR GI GL FO BM KY VI GU';

/**
 * Turns a region code into its English name, such as "US" into "United States".
 */
const country = new Intl.DisplayNames('en', { type: 'region' });

/**
 * Object keys are strings, so module ids are converted back to numbers. "US" comes first among the
 * codes and gets `countryId` 1.
 */
export const labelMetadata: LabelMetadata = {
  modules: Object.entries(moduleNames).map(([id, moduleName]) => ({ moduleId: Number(id), moduleName })),
  valueTypes,
  guestTypes,
  contactTypes,
  companyTypes,
  functionalLabelTypes: [{ functionallabeltypeId: 1, functionalLabelTypeName: 'Financial Label' }],
  countries: countryCodes.split(' ').map((code, index) => ({ countryId: index + 1, countryName: country.of(code)! })),
};
