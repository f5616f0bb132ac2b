/*
 * Checks the address search against a stubbed global `fetch`, and which texts are refused as
 * coordinates.
 */
import { coordinatesIn, geoJsonSearch } from './place-search';

const search = geoJsonSearch({ url: 'https://places.test/find', key: 'k' });

afterEach(() => vi.unstubAllGlobals());

test('a found place has its latitude and longitude in the right order', async () => {
  // GeoJSON puts the longitude first.
  const features = [{ geometry: { coordinates: [-73.99, 40.75] }, properties: { label: '5th & Main' } }];
  const fetch = vi.fn().mockResolvedValue(Response.json({ features }));
  vi.stubGlobal('fetch', fetch);
  expect(await search('5th & M')).toEqual([{ name: '5th & Main', lat: 40.75, long: -73.99 }]);
  expect(fetch).toHaveBeenCalledWith('https://places.test/find?text=5th+%26+M&apiKey=k');
});

test('an invalid key causes an error, not an empty result', async () => {
  vi.stubGlobal('fetch', vi.fn().mockResolvedValue(Response.json({}, { status: 401 })));
  await expect(search('Main')).rejects.toThrow('401');
});

// The first two texts don't match the pattern, so both numbers are NaN and fail the range check.
// 91 is beyond the latitudes and 181 beyond the longitudes.
test.each(['', '220 West 31st', '91, 0', '0, 181'])("the text %j isn't read as coordinates", (text) => {
  expect(coordinatesIn(text)).toBeUndefined();
});
