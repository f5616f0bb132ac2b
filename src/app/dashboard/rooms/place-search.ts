import { InjectionToken } from '@angular/core';

import { environment } from '../../../environments/environment';
import type { Location } from '../dashboard.model';

export interface Place extends Location {
  name: string;
}

/** Searches for places by a part of their address. */
export type PlaceSearch = (text: string) => Promise<Place[]>;

interface Feature {
  geometry: { coordinates: [long: number, lat: number] };
  properties: { label?: string; formatted?: string };
}

/**
 * A search in GeoJSON format. It uses `fetch`, because Angular's `HttpClient` would send the user's credential to the other
 * host.
 */
export const geoJsonSearch =
  ({ url, key }: typeof environment.placeSearch): PlaceSearch =>
  async (text) => {
    const reply = await fetch(`${url}?${new URLSearchParams({ text, apiKey: key })}`);
    if (!reply.ok) throw new Error(`The place search answered ${reply.status}`);
    const { features = [] } = (await reply.json()) as { features?: Feature[] };
    return features.map(({ geometry: { coordinates }, properties }) => ({
      name: properties.label ?? properties.formatted ?? text,
      lat: coordinates[1],
      long: coordinates[0],
    }));
  };

/** The search for places. Undefined if no key is configured. */
export const PLACE_SEARCH = new InjectionToken<PlaceSearch | undefined>('place search', {
  factory: () => (environment.placeSearch.key ? geoJsonSearch(environment.placeSearch) : undefined),
});

/** Reads coordinates such as "40.75, -73.99" directly, without a search. */
export function coordinatesIn(text: string): Place | undefined {
  const parts = /^(-?\d+(?:\.\d+)?)\s*,\s*(-?\d+(?:\.\d+)?)$/.exec(text);
  const [lat, long] = [Number(parts?.[1]), Number(parts?.[2])];
  return Math.abs(lat) <= 90 && Math.abs(long) <= 180 ? { name: `${lat}, ${long}`, lat, long } : undefined;
}
