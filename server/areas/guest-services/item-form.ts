/*
 * Describes how the fields of a service are read from a request: under which name each is sent,
 * what values it may have and in what form it is stored. Several fields change on the way: days
 * such as 1, 3 and 7 become the text "1,3,7", an empty list of days becomes null, and so does an
 * alert of 0 minutes. The same form serves for adding and for changing a service, and the type,
 * department and price fields are also used by other endpoints.
 */
import { predefinedIcons } from '../../../src/app/guest-services/service-codes.model.ts';
import { field } from '../../platform/fields.ts';
import { optionalFile, ownFiles } from '../files/uploads.service.ts';
import { automaticMessage } from '../guest-messages/stored-messages.service.ts';
import { storedLabelFilter } from '../labels/stored-filter.service.ts';
import { stayStatuses } from '../records/records.service.ts';
import { ownDepartments } from '../staff/staff.service.ts';
import { ownServiceCategories, serviceTypes } from './services.service.ts';

/**
 * The value has to be the refServiceId of one of the service types. Families use this field too,
 * so they accept the same types as services.
 */
export const serviceType = field.choice(serviceTypes, 'refServiceId', 'Description').sentAs('serviceType');
/**
 * Only a department of the asking customer is accepted, and a service can do without one.
 */
export const departmentId = field.idOf(ownDepartments).optional();
/**
 * Applies to services and to the options of a service alike, so neither can have a negative price.
 */
export const price = field.number(0, 999_999_999);

const message = automaticMessage.optional();
/**
 * Only the UTC hour is kept, and the date and minutes are dropped: 1970-01-01T14:00:00.000Z gives
 * 14, and so would 14:45. The hour is then treated as local time at the property when services are
 * listed.
 */
const hour = field.moment().map((moment) => new Date(moment).getUTCHours());

/**
 * The name must be that of a predefined icon or of a file that belongs to the asking customer. The
 * number of files found serves as the answer, so 0 refuses the name.
 */
const icon = field
  .text(300)
  .must(
    'a file that was uploaded',
    (name, asker) =>
      predefinedIcons.some(({ fileName }) => fileName === name) || ownFiles.by(asker, 'fileName', name).length,
  )
  .like(predefinedIcons[0]!.fileName);

/** The fields of a service, for adding and changing it. */
export const itemForm = {
  ServiceName: field.text(200).sentAs('serviceName').titled('Name'),
  ServiceDesc: field.text(5000).sentAs('serviceDesc').titled('Description'),
  refServiceId: serviceType,
  // A category that has been deleted in the meantime is ignored.
  refServiceCategoryId: field
    .id()
    .map((id, asker) => ownServiceCategories.find(asker, id)?.id ?? null)
    .optional(),
  serviceIcon: icon.or(''),
  serviceImage: optionalFile,
  serviceVideoLink: field.exactText(5000).optional(),
  ServiceValue: price.optional().sentAs('serviceValue').titled('Price'),
  startHour: hour.sentAs('serviceStartTime'),
  endHour: hour.sentAs('serviceEndTime'),
  daysAvailable: field
    .list(field.wholeNumber(1, 7), 7)
    .map((days) => days.join(',') || null)
    .sentAs('availableDays'),
  gueststatusId: field.list(field.choice(stayStatuses, 'statusflag', 'statusFlagDesc'), 50).sentAs('guestStatus'),
  tagFilterLines: storedLabelFilter,
  IsSpecial: field.flag().sentAs('isSpecial'),
  deliveryTimePadding: field.number(0, 100_000).or(0),
  alert: field
    .wholeNumber(0, 100_000)
    .or(0)
    .map((minutes) => minutes || null),
  customerMessageId: message.sentAs('messageId'),
  // The schedule of a message has the same id as the message.
  customerEventId: message.sentAs('eventId'),
  orderOverdueSettingId: field.id().optional(),
  orderOverdueMessageId: message,
  maxSelectedOptions: field.wholeNumber(0, 1000).or(0),
  createinvoiceitem: field.flag(),
  departmentId,
  ServiceAvailability: field.flag().sentAs('serviceAvailability'),
  activateTextbox: field.flag(),
  textboxRequired: field.flag(),
  optionsRequired: field.flag(),
};
