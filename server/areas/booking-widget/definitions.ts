/*
 * Describes the options that an administrator can set for the widget, in two lists: single
 * settings and the mapping of labels, filters and payment plans. These entries are sent to the
 * client with the stored values added, and they also decide how a saved value is checked. Stored
 * rows refer to an option by its property name, so renaming one cuts it off from what customers
 * have saved.
 */
import type { BookingWidgetOption } from '../../../src/app/booking-widget/booking-widget.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';

/**
 * `more` is spread last and adds what only some options need, such as choices or a module.
 */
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

/**
 * The names match the module ids by position, so both lists must keep the same order. Labels of
 * buildings are those of the module "label".
 */
const [ofStays, ofRooms, ofBuildings] = [ModuleId.stay, ModuleId.room, ModuleId.label].map((moduleId) => ({
  moduleId,
}));

/**
 * The type selects the check for a value. The order of results has none, because its list of
 * choices is checked instead.
 */
export const settingDefinitions = [
  option('headline', 'text', 'Headline', 'Guests see this title above the search.'),
  option('sortOrder', null, 'Order of Results', 'The widget shows the rooms in this order.', {
    options: ['Lowest price', 'Building name', 'Earliest available'],
  }),
  option('minimumNights', 'number', 'Minimum Nights', "Guests can't book a shorter stay."),
  option('leadDays', 'number', 'Days of Notice', 'Guests can arrive after this number of days at the earliest.'),
  option('leaseDocument', 'document', 'Lease Agreement', 'Guests sign it when they book.'),
  option('confirmationMessage', 'message', 'Confirmation Message', 'The guest gets this message after a booking.'),
  option('guestQuestions', 'guestlabellist', 'Questions to the Guest', 'The booking form has these text fields.'),
  option(
    'defaultSchedule',
    'frequency',
    'Default Schedule',
    'A booking is billed in this way if the guest chooses nothing.',
  ),
];

/**
 * Types that store a label need a module, because saving compares it with the modules of the
 * chosen label. Payment plans refer to schedules and have none.
 */
export const mappingDefinitions = [
  option('bookedBy', 'label', 'Booked By', 'This label holds the person who books for somebody else.', ofStays),
  option('roomHighlight', 'label', 'Room Highlight', 'The widget shows this label beside the name of a room.', ofRooms),
  option(
    'roomDetails',
    'labellist',
    'Room Details',
    'The widget lists these labels of a room, in this order.',
    ofRooms,
  ),
  option(
    'buildingDetails',
    'labellist',
    'Building Details',
    'The widget lists these labels of a building, in this order.',
    ofBuildings,
  ),
  option('roomFilter', 'labelfilter', 'Rooms on Offer', 'Only rooms that fit this filter can be booked.', ofRooms),
  option('amenities', 'iconlist', 'Amenities', 'Each icon marks the buildings that have its label.', ofBuildings),
  option('paymentPlans', 'frequency', 'Payment Plans', 'Each way to pay has a schedule.'),
];

/** The payment plans of a mapping entry with the type "frequency". */
export const paymentPlans = ['Short stays', 'Long stays'];
