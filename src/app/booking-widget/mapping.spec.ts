/*
 * Checks two conversions with tables of examples: mapping entries to the elements of a save
 * request, and an address setting to a link with an id.
 */
import type { BookingWidgetOption } from './booking-widget.model';
import { flatMapping } from './mapping';
import { widgetAddress } from './widget-address';

/**
 * Has no `value` of its own, so the whole object becomes the element's `value`, while the fields
 * of `icon` are spread into its element.
 */
const plan = { name: 'Long stays', invoiceitemscheduleId: 4 };
const icon = { value: 5, description: 'Gym', icon: 'gym.png' };

it.each<[Partial<BookingWidgetOption>, (object | null)[]]>([
  [{ optionType: 'labellist', values: [7, null, 12] }, [{ value: 7, values: null }, null, { value: 12, values: null }]],
  [{ optionType: 'labellist', values: [] }, []],
  [{ optionType: 'iconlist', values: [icon] }, [{ ...icon, values: null }]],
  [{ optionType: 'frequency', values: [plan] }, [{ value: plan, values: null }]],
  [{ optionType: 'labelfilter', value: { labels: [] } }, [{ value: '{"labels":[]}' }]],
  [{ optionType: 'label', value: 3 }, [{ value: 3 }]],
])('sends the mapping entry %j as the elements %j', (entry, elements) => {
  expect(flatMapping([entry as BookingWidgetOption])).toMatchObject(elements);
});

// The first row keeps the port and `lang`, replaces `unitId=1` with 57 and drops `#top`. Text
// without a scheme and null both give an empty address.
it.each([
  ['https://book.test:8443/a?lang=en&unitId=1#top', 'https://book.test:8443/a?lang=en&unitId=57'],
  ['book.test/a', ''],
  [null, ''],
])("builds the widget's address from the setting %s", (setting, address) => {
  expect(widgetAddress(setting, 'unitId', 57)).toBe(address);
});
