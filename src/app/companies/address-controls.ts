import { FormControl } from '@angular/forms';

import type { AddressRecord } from '../labels/label.model';

const text = () => new FormControl<string | null>(null);

/** The fields of an address, for the form that embeds `management-address-form`. */
export const addressControls = () => ({
  buildingName: text(),
  streetAddress1: text(),
  streetAddress2: text(),
  streetAddress3: text(),
  streetAddress4: text(),
  city: text(),
  state: text(),
  postal: text(),
  /** Follows `postal`; some callers read the one, some the other. */
  zip: text(),
  countryId: new FormControl<number | null>(null),
  weathercelcius: new FormControl<AddressRecord['weathercelcius']>(null),
});
