import type { AddressRecord } from '../labels/label.model';
import { optional } from '../shared/forms/controls';

/** The fields of an address. Add them to the form that contains `management-address-form`. */
export const addressControls = () => ({
  buildingName: optional(),
  streetAddress1: optional(),
  streetAddress2: optional(),
  streetAddress3: optional(),
  streetAddress4: optional(),
  city: optional(),
  state: optional(),
  postal: optional(),
  /** Always the same as `postal`. Some requests use one name, some the other. */
  zip: optional(),
  countryId: optional<number>(),
  weathercelcius: optional<AddressRecord['weathercelcius']>(),
});

export type AddressControls = ReturnType<typeof addressControls>;
