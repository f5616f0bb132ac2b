/*
 * Builds the list of countries with their English names, and the address fields, one of which
 * refers to that list. The names come from the region data of the JavaScript runtime, so only the
 * codes are kept here.
 */
import { field } from '../../platform/fields.ts';

// The ids are positions in this list, so add new countries only at its end.
const countryCodes =
  'US CA MX GB IE DE FR IT ES PT NL BE LU CH AT DK SE NO FI IS PL CZ SK HU SI HR RS BA ME MK AL GR CY MT BG RO MD UA BY LT LV EE ' +
  'TR GE AM AZ IL PS LB JO SY IQ IR SA AE QA KW BH OM YE EG LY TN DZ MA EH SD SS ET ER DJ SO KE UG TZ RW BI CD CG GA GQ CM CF TD ' +
  'NE NG BJ TG GH CI LR SL GN GW SN GM MR ML BF CV ST AO ZM ZW MW MZ BW NA ZA LS SZ MG MU SC KM IN PK BD LK NP BT MV AF TM UZ TJ ' +
  'KG KZ MN CN HK MO TW KR KP JP TH VN LA KH MM MY SG BN ID TL PH AU NZ PG FJ SB VU WS TO TV KI NR MH FM PW BR AR CL PE CO VE EC ' +
  'BO PY UY GY SR GT BZ SV HN NI CR PA CU JM HT DO BS BB TT AG DM GD KN LC VC AD MC SM LI VA RU PR GI GL FO BM KY VI GU';

const country = new Intl.DisplayNames('en', { type: 'region' });

/**
 * Ids start at 1: US is 1, CA is 2 and MX is 3. Each joined string but the last must end with a
 * space, or split would see two codes as one.
 */
export const countries = countryCodes
  .split(' ')
  .map((code, index) => ({ countryId: index + 1, countryName: country.of(code)! }));

export const countryField = field.choice(countries, 'countryId', 'countryName');

const line = field.text(200).optional();

export const addressFields = {
  buildingName: line,
  streetAddress1: line,
  streetAddress2: line,
  streetAddress3: line,
  streetAddress4: line,
  city: line,
  state: line,
  postal: line,
  zip: line,
  countryId: countryField.optional(),
  weathercelcius: field.flag(),
};
