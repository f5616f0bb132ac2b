/*
 * Translates a service between three shapes: the stored record, the values of the dialog's form
 * and the requests that create or update it. A stored service first becomes an `OpenedItem`, which
 * `itemValues` turns into form values. On saving, `eventOf` settles which event belongs to the
 * chosen message, and its result goes into one of the two request builders. Both builders share
 * the same common fields and add what differs between creating and updating. Apart from the form
 * itself, the functions keep no state.
 */
import { FormGroup, Validators } from '@angular/forms';
import { DateTime } from 'luxon';

import { listedIds } from '../../core/stored-values.model';
import { type LabelFilterRow, plainRows } from '../../label-filter/label-filter.model';
import type { Media } from '../../shared/files/media-fields.component';
import type { Picture } from '../../shared/files/picture';
import { optional, preset, required } from '../../shared/forms/controls';
import { amountFormat } from '../../shared/money/amount-rules';
import type { ServiceItem, ServiceItemOption } from '../service.model';
import { messageSelect, type TiedMessage } from './service-choices';

/** A service with all the data that saving it needs. */
export interface OpenedItem extends ServiceItem {
  options: ServiceItemOption[];
  tagFilterLines: LabelFilterRow[];
  /** The id of the chosen message. It is set even if only the event of the message is stored. */
  chosenMessageId: number | null;
}

/**
 * Works out which message the form must show. A service can refer to a message directly or only to
 * the event of one, and the form has a single field for both.
 */
export function openedItem(
  item: ServiceItem,
  options: ServiceItemOption[],
  tagFilterLines: LabelFilterRow[],
  messages: TiedMessage[],
): OpenedItem {
  const ofEvent = messageSelect(null, item.customerEventId, messages).find(({ selected }) => selected);
  // A message that is stored directly wins over the one found through the event. If the event has
  // no message in the list, the result is null, and `eventOf` can still keep the event.
  return { ...item, options, tagFilterLines, chosenMessageId: item.customerMessageId ?? ofEvent?.value ?? null };
}

export function serviceItemForm() {
  const form = new FormGroup({
    serviceName: required(),
    serviceDesc: required(),
    serviceValue: required<number>(Validators.min(0), amountFormat()),
    marketValue: preset(false),
    serviceType: preset(1),
    serviceCategory: required<number>(),
    serviceDepartment: preset(0),
    newServiceFamily: optional<number>(),
    iconMode: preset<'custom' | 'predefined'>('custom'),
    iconCustom: optional<Picture>(),
    iconSelect: optional(),
    media: optional<Media>(),
    serviceMainImage: optional<Picture>(),
    serviceVideoLink: optional(),
    serviceStartTime: preset('0'),
    serviceEndTime: preset('0'),
    daysAvailable: optional<number[]>(),
    gueststatusId: optional<number[]>(),
    tagFilterLines: preset<LabelFilterRow[]>([]),
    isSpecial: preset('0'),
    deliveryTimePadding: preset<number | null>(0, Validators.min(0)),
    serviceAlertTime: preset(0),
    customerMessageId: optional<number>(),
    serviceImmediateMessage: preset(true),
    serviceScheduledMessage: preset(false),
    orderOverdueSetting: preset('0'),
    orderOverdueMessage: preset(0),
    maxSelectedOptions: preset<number | null>(0, Validators.pattern(/^\d+$/)),
    createinvoiceitem: preset(false),
    activateTextbox: optional<boolean>(),
    textboxRequired: preset(false),
    optionsRequired: preset(false),
  });
  const { marketValue, serviceValue } = form.controls;
  // A disabled control doesn't count for the validity of the form, so a service at market value
  // needs no amount. Its last amount stays in the raw values, which is why the request builders
  // look at `marketValue` first.
  marketValue.valueChanges.subscribe((isOn) => (isOn ? serviceValue.disable() : serviceValue.enable()));
  return form;
}

export type ServiceItemForm = ReturnType<typeof serviceItemForm>;
/**
 * Taken from the raw values, because `form.value` would leave out the disabled `serviceValue`.
 */
export type ServiceItemFormModel = ReturnType<ServiceItemForm['getRawValue']>;
/** The values with the names of the uploaded pictures. */
type SentValues = ServiceItemFormModel & Record<'iconCustom' | 'serviceMainImage', string | null>;

/**
 * Gives the hour that a stored UTC time has in the zone today. Only hour and minute are taken
 * over, so the zone's present offset applies and not that of the stored date. A text that can't be
 * parsed gives NaN for both, which counts as 0.
 */
function shownHour(stored: string, zone: string): number {
  const { hour, minute } = DateTime.fromISO(stored, { zone: 'utc' });
  // The minutes matter in zones that are off by half an hour: 16:30 UTC is 22:00 in Kolkata, but
  // 16:00 would give 21.
  return DateTime.utc()
    .set({ hour: hour || 0, minute: minute || 0 })
    .setZone(zone).hour;
}

/**
 * The hour is written as a UTC hour on a fixed day, without a shift by zone: '7' becomes
 * 1970-01-01T07:00:00.000Z. The text must be numeric, because `toISOString` throws for an invalid
 * date.
 */
const sentHour = (hour: string): string => new Date(Date.UTC(1970, 0, 1, Number(hour))).toISOString();

/** Converts a service into values of the form. `zone` is the customer's time zone. */
export const itemValues = (item: OpenedItem, zone: string): ServiceItemFormModel => ({
  serviceName: item.ServiceName,
  serviceDesc: item.ServiceDesc,
  serviceValue: item.ServiceValue ?? 0,
  marketValue: item.ServiceValue === null,
  serviceType: item.refServiceId,
  serviceCategory: item.refServiceCategoryId,
  serviceDepartment: item.departmentId ?? 0,
  newServiceFamily: null,
  iconMode: 'custom',
  iconCustom: item.serviceIcon,
  iconSelect: null,
  media: item.serviceImage ? 'image' : 'video',
  serviceMainImage: item.serviceImage,
  serviceVideoLink: item.serviceVideoLink,
  serviceStartTime: String(item.startHour ?? shownHour(item.serviceStartTime, zone)),
  serviceEndTime: String(item.endHour ?? shownHour(item.serviceEndTime, zone)),
  daysAvailable: item.daysAvailable ? listedIds(item.daysAvailable) : null,
  gueststatusId: item.gueststatusId,
  tagFilterLines: plainRows(item.tagFilterLines),
  isSpecial: String(item.IsSpecial),
  deliveryTimePadding: item.deliveryTimePadding ?? 0,
  serviceAlertTime: Number(item.alert),
  customerMessageId: item.chosenMessageId,
  serviceImmediateMessage: item.customerMessageId !== null,
  serviceScheduledMessage: item.customerEventId !== null,
  orderOverdueSetting: String(item.orderOverdueSettingId ?? 0),
  orderOverdueMessage: item.orderOverdueMessageId ?? 0,
  maxSelectedOptions: Math.trunc(Number(item.maxSelectedOptions ?? 0)),
  createinvoiceitem: Boolean(item.createinvoiceitem),
  activateTextbox: item.activateTextbox === 1,
  textboxRequired: item.textboxRequired === 1,
  optionsRequired: item.optionsRequired === 1,
});

/** The text of the notice about missing fields. Empty if nothing is missing. */
export function checkForm(values: ServiceItemFormModel): string {
  // Each check gives its text or false, and the texts that remain are joined, so several gaps
  // appear in one notice. A value of 0 is accepted and only null counts as missing, whereas a
  // category of 0 counts as not chosen.
  return [
    !values.serviceName?.trim() && 'Service name missing. ',
    !values.serviceDesc?.trim() && 'Service description missing. ',
    !values.marketValue && values.serviceValue === null && 'Service value must be entered and must be numeric. ',
    !values.serviceCategory && 'Please select a valid category. ',
  ]
    .filter(Boolean)
    .join('');
}

/** The id of the event for a request. It stays the same unless the user has changed the message. */
export function eventOf(
  values: ServiceItemFormModel,
  messages: readonly TiedMessage[],
  stored?: OpenedItem,
): number | null {
  if (!values.serviceScheduledMessage) return null;
  // Comparing the message, not the event, keeps an event whose message is no longer in the list.
  // With event 99 and no such message, both sides are null, so 99 is sent again instead of being
  // lost.
  if (stored?.customerEventId && stored.chosenMessageId === values.customerMessageId) return stored.customerEventId;
  // A message without an event gives null, as does an id that isn't in the list.
  return (
    messages.find((message) => Number(message.CustomerMessageId) === values.customerMessageId)?.customerEventId ?? null
  );
}

/**
 * Only what is in use is sent: the picture or the video link, the own icon or the predefined one,
 * and the message only if it is sent immediately. Lists become text, so days 1 and 3 are sent as
 * '1,3'. An unset `activateTextbox` becomes undefined, which JSON leaves out.
 */
const commonFields = (values: SentValues, eventId: number | null) => ({
  serviceName: values.serviceName,
  serviceDesc: values.serviceDesc,
  serviceIcon: values.iconMode === 'custom' ? values.iconCustom : values.iconSelect,
  serviceImage: values.media === 'image' ? values.serviceMainImage : null,
  serviceVideoLink: (values.media === 'video' && values.serviceVideoLink) || null,
  serviceStartTime: sentHour(values.serviceStartTime),
  serviceEndTime: sentHour(values.serviceEndTime),
  availableDays: values.daysAvailable?.join(',') ?? null,
  guestStatus: values.gueststatusId?.join(',') ?? null,
  isSpecial: values.isSpecial,
  deliveryTimePadding: String(values.deliveryTimePadding ?? 0),
  serviceType: String(values.serviceType),
  refServiceCategoryId: String(values.serviceCategory),
  departmentId: String(values.serviceDepartment),
  alert: String(values.serviceAlertTime),
  maxSelectedOptions: String(values.maxSelectedOptions ?? 0),
  messageId: values.serviceImmediateMessage ? values.customerMessageId : null,
  eventId,
  createinvoiceitem: Number(values.createinvoiceitem),
  activateTextbox: values.activateTextbox ?? undefined,
  tagFilterLines: values.tagFilterLines,
});

/**
 * The spread comes first so that the later `serviceIcon` can replace a null with an empty text.
 * The options are sent along here, because they had no service to be stored under before.
 */
export function createRequest(values: SentValues, eventId: number | null, options: ServiceItemOption[]) {
  const common = commonFields(values, eventId);
  return {
    ...common,
    serviceIcon: common.serviceIcon ?? '',
    serviceValue: values.marketValue ? null : values.serviceValue,
    serviceAvailability: 1,
    serviceFamily: values.newServiceFamily ?? '',
    orderOverdueSettingId: values.orderOverdueSetting,
    orderOverdueMessageId: String(values.orderOverdueMessage),
    serviceItemOptions: options,
    providerId: null,
  };
}

/**
 * Availability and options come from the stored service, since the form has no fields for them.
 * Unlike on creation, an overdue setting of '0' and an overdue message of 0 are sent as null. In
 * each option, `serviceItemId` comes last, so it overrides one that the line already has.
 */
export const updateRequest = (values: SentValues, eventId: number | null, stored: OpenedItem) => ({
  ...commonFields(values, eventId),
  id: String(stored.ServiceItemID),
  serviceValue: values.marketValue ? null : String(values.serviceValue),
  serviceAvailability: stored.ServiceAvailability,
  orderOverdueSettingId: Number(values.orderOverdueSetting) ? values.orderOverdueSetting : null,
  orderOverdueMessageId: values.orderOverdueMessage || null,
  serviceItemOptions: stored.options.map(({ name, ...line }) => ({
    title: name,
    ...line,
    serviceItemId: stored.ServiceItemID,
  })),
  textboxRequired: Number(values.textboxRequired),
  optionsRequired: Number(values.optionsRequired),
});
