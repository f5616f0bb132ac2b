import type { BookingWidgetOption } from '../../../src/app/booking-widget/booking-widget.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';

const option = (
  propertyname: string,
  optionType: BookingWidgetOption['optionType'],
  bookingwidgetconfigname: string,
  bookingwidgetconfigdescription: string,
  more?: Partial<BookingWidgetOption>,
): BookingWidgetOption => ({
  propertyname,
  optionType,
  bookingwidgetconfigname,
  bookingwidgetconfigdescription,
  ...more,
});

const [ofStays, ofRooms, ofBuildings] = [ModuleId.stay, ModuleId.room, ModuleId.label].map((moduleId) => ({
  moduleId,
}));

export const settingDefinitions = [
  option('headline', 'text', 'Headline', 'Stands above the search.'),
  option('sortOrder', null, 'Order of Results', 'How the rooms on offer are sorted.', {
    options: ['Lowest price', 'Building name', 'Earliest available'],
  }),
  option('minimumNights', 'number', 'Minimum Nights', 'Shorter stays are not offered.'),
  option('leadDays', 'number', 'Days of Notice', 'The earliest arrival, counted from today.'),
  option('leaseDocument', 'document', 'Lease Agreement', 'Guests sign it when they book.'),
  option('confirmationMessage', 'message', 'Confirmation Message', 'Is sent after a booking.'),
  option('guestQuestions', 'guestlabellist', 'Questions to the Guest', 'Text fields of the booking form.'),
  option('defaultSchedule', 'frequency', 'Default Schedule', 'How a booking is billed unless the guest chooses.'),
];

export const mappingDefinitions = [
  option('bookedBy', 'label', 'Booked By', 'Holds who booked for somebody else.', ofStays),
  option('roomHighlight', 'label', 'Room Highlight', 'Stands beside the name of a room.', ofRooms),
  option('roomDetails', 'labellist', 'Room Details', 'Listed with a room, in this order.', ofRooms),
  option('buildingDetails', 'labellist', 'Building Details', 'Listed with a building, in this order.', ofBuildings),
  option('roomFilter', 'labelfilter', 'Rooms on Offer', 'Only rooms that fit this filter can be booked.', ofRooms),
  option('amenities', 'iconlist', 'Amenities', 'Each icon stands with the buildings that have its label.', ofBuildings),
  option('paymentPlans', 'frequency', 'Payment Plans', 'The schedule behind each way to pay.'),
];

/** The items of a "frequency" entry. */
export const paymentPlans = ['Short stays', 'Long stays'];
