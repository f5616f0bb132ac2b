/** The details of a contact in a label that a placeholder can contain, with their names for users. */
export const contactFields = {
  firstName: 'First Name',
  lastName: 'Last Name',
  middleName: 'Middle Name',
  address1_home: 'Address 1',
  address2_home: 'Address 2',
  city_home: 'City',
  state_home: 'State',
  postal_home: 'Zip Code',
  country_home: 'Country',
  dateOfBirth: 'Date of Birth',
  email: 'Email',
  MobilePhone: 'Phone 1',
  mobilePhone2: 'Phone 2',
  mobilePhone3: 'Phone 3',
  statusFlagDescc: 'Status',
  companyname: 'Company',
};

/** The same for a company in a label. */
export const companyFields = {
  buildingName: 'Building Name',
  streetAddress1: 'Address 1',
  streetAddress2: 'Address 2',
  streetAddress3: 'Address 3',
  streetAddress4: 'Address 4',
  city: 'City',
  state: 'State',
  postal: 'Zip Code',
  companyTaxRate: 'Tax Rate',
};
