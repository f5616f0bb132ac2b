import { addressControls } from '../companies/address-controls';
import type { AddressRecord } from '../labels/label.model';
import { changes } from '../shared/forms/sent-values';

const addressFields = ['addressIdent', ...Object.keys(addressControls())];

/**
 * Separates the fields of an address from the other values of a form, because requests contain the address as its own object.
 * The values are applied to the stored address.
 */
export function splitAddress<V extends object>(values: V, stored: AddressRecord | null | undefined) {
  const part = (ofAddress: boolean) =>
    Object.fromEntries(Object.entries(values).filter(([name]) => addressFields.includes(name) === ofAddress));
  return {
    own: part(false) as Omit<V, keyof AddressRecord>,
    address: { ...stored, ...changes(part(true), stored ?? {}) } as AddressRecord,
  };
}
