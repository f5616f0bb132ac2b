import type { AddressRecord } from '../labels/label.model';
import { optional } from '../shared/forms/controls';

/** The fields of an address, for the form that embeds `management-address-form`. */
export const addressControls = () => ({
  buildingName: optional(),
  streetAddress1: optional(),
  streetAddress2: optional(),
  streetAddress3: optional(),
  streetAddress4: optional(),
  city: optional(),
  state: optional(),
  postal: optional(),
  /** Follows `postal`; some callers read the one, some the other. */
  zip: optional(),
  countryId: optional<number>(),
  weathercelcius: optional<AddressRecord['weathercelcius']>(),
});

export type AddressControls = ReturnType<typeof addressControls>;
