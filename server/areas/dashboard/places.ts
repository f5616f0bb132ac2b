/*
 * Looks up coordinates by a normalized address and measures the distance between two points.
 */
import type { Location } from '../../../src/app/dashboard/dashboard.model.ts';
import type { AddressRecord } from '../../../src/app/labels/label.model.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** The coordinates of known addresses. They replace a map service. */
export const places = (store: Store) => store.collection<Stored & Location & { address: string }>('places');

/**
 * Stored addresses must have this same form to be found: " 12 Main St" and "Springfield " become
 * "12 main st, springfield".
 */
export const addressKey = ({ streetAddress1, city }: AddressRecord): string =>
  `${streetAddress1?.trim()}, ${city?.trim()}`.toLowerCase();

export const findPlace = (store: Store, address: AddressRecord | null | undefined): Location | undefined =>
  address ? places(store).by('address', addressKey(address))[0] : undefined;

/**
 * In miles, which makes the result of `milesBetween` miles as well.
 */
const earthRadius = 3958.8;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The distance in a straight line. */
export function milesBetween(from: Location, to: Location): number {
  // This is the haversine formula, which stays accurate for points close together.
  const across = Math.sin(radians(to.lat - from.lat) / 2) ** 2;
  const along =
    Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * Math.sin(radians(to.long - from.long) / 2) ** 2;
  // Rounding can push the root slightly above 1, for which `Math.asin` would return NaN.
  return 2 * earthRadius * Math.asin(Math.min(1, Math.sqrt(across + along)));
}
