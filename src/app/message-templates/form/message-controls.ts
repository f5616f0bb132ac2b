/*
 * Builds the reactive form of a message and keeps its controls enabled or disabled according to a
 * few deciding values. `messageForm` creates the controls, subscribes to the deciding ones and
 * applies the rules once at the start, so a form is consistent before a message is loaded into it.
 * A disabled control keeps its value, so code that needs all values has to read the raw value of
 * the form. The types of the form and its values are derived from the controls.
 */
import { type AbstractControl, FormGroup, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import { companyRows } from '../../companies/company-rows.component';
import {
  channelParts,
  CustomerMessageType,
  longestTextMessage,
  MessageSendLimit,
} from '../../guest-messages/stored-message.model';
import type { LabelFilterRow } from '../../label-filter/label-filter.model';
import { ValueOperator } from '../../labels/label.model';
import { optional, preset, required } from '../../shared/forms/controls';
import { once } from '../template-lists.model';

/**
 * Accepts null, so that an empty optional field stays valid. Both 3 and "3" pass, while 2.5 gives
 * the error.
 */
const whole = ({ value }: AbstractControl) =>
  value === null || Number.isInteger(Number(value)) ? null : { whole: 'Whole numbers only' };

/**
 * The bound is read anew at each check, because it depends on the neighbouring control: with 2
 * nights there, the maximum must be at least 3.
 */
const aboveFewestNights = (control: AbstractControl) =>
  Validators.min(Number(control.parent?.get('numberNightsFilter')?.value) + 1)(control);

/**
 * A function, because it is used twice: for the controls of each form, and for the list of names
 * that are disabled without a schedule. A control added here is therefore switched together with
 * the others.
 */
const scheduleControls = () => ({
  refIntervalId: optional<number>(),
  timeframeStartDate: optional<DateTime>(),
  timeframeEndDate: optional<DateTime>(),
  numberNightsOperatorId: optional<number>(),
  numberNightsFilter: required<number>(Validators.min(0), whole),
  numberNightsFilterMax: required<number>(aboveFewestNights, whole),
  companyFilter: companyRows(),
  eventTime: optional<DateTime>(),
  eventEndTime: optional<DateTime>(),
  /** The day from which the schedule counts, in the format of `anchorKey`. */
  startAnchor: preset('-'),
  startDateOffset: optional<number>(whole),
  startDateOffsetTypeId: optional<number>(),
  fixedEndDate: preset(false),
  endAnchor: preset('-'),
  endDateOffset: optional<number>(whole),
  endDateOffsetTypeId: optional<number>(),
  messageTimeStart: optional(),
  messageTimeEnd: optional(),
  rateCodeList: preset<number[]>([]),
  rateCodeFilterType: optional<number | string>(),
  labelRows: preset<LabelFilterRow[]>([]),
});

const newForm = () =>
  new FormGroup({
    Description: required(Validators.maxLength(200)),
    refCustomerMessageTypeId: required<number>(),
    messageStatus: preset(1),
    workflowId: optional<number>(),
    refNotificationTypeId: required<number>(),
    messageRecipients: preset<string[]>([]),
    emailFrom: preset(''),
    messageCC: preset<string[]>([]),
    messageBCC: preset<string[]>([]),
    messageText: optional(Validators.maxLength(longestTextMessage)),
    emailSubject: optional(),
    emailText: optional(),
    mjmlText: optional(),
    conciergeText: optional(),
    departmentIds: preset<number[]>([]),
    sentAfterManual: optional<number>(),
    guestassignedstatusId: optional<number>(),
    guestinstancetypeId: optional<number>(),
    sendInternational: optional<number>(),
    tasktemplateId: optional<number>(),
    forceinvoicestatus: preset(true),
    autoChargeInvoice: preset(false),
    isAutomaticMessage: preset(false),
    ...scheduleControls(),
  });

/**
 * Both types follow from `newForm`. The values are those of `getRawValue`, so they include
 * disabled controls.
 */
export type MessageForm = ReturnType<typeof newForm>;
export type MessageValues = ReturnType<MessageForm['getRawValue']>;

/**
 * The flag alone isn't enough, because it keeps its value when the user changes to another message
 * type. `saveForm` stores this result as the flag.
 */
export const isScheduled = (values: MessageValues): boolean =>
  values.isAutomaticMessage && values.refCustomerMessageTypeId === CustomerMessageType.guest;

/** The form of a stored message. Hidden controls are disabled: they keep their values, but aren't validated. */
export function messageForm(): MessageForm {
  const form = newForm();
  const { controls } = form;
  const scheduleNames = Object.keys(scheduleControls());

  const follow = () => {
    // The raw value is needed here for two reasons. It contains disabled controls, and it is
    // already up to date, whereas `form.value` is only recalculated after the changed control has
    // emitted.
    const values = form.getRawValue();
    const scheduled = isScheduled(values);
    const hasEnd = scheduled && values.fixedEndDate && values.refIntervalId !== once;
    // The order matters: the entries after the spread replace those for the same names. With a
    // schedule and the operator "between", both night fields are enabled; with another operator
    // only the first, and with none neither.
    const shown: Record<string, boolean> = {
      ...Object.fromEntries(scheduleNames.map((name) => [name, scheduled])),
      messageText: channelParts(values.refNotificationTypeId).text,
      numberNightsFilter: scheduled && values.numberNightsOperatorId !== null,
      numberNightsFilterMax: scheduled && values.numberNightsOperatorId === ValueOperator.between,
      endDateOffset: hasEnd,
    };
    for (const [name, isShown] of Object.entries(shown)) {
      const control = form.get(name)!;
      // Only controls whose state differs are switched, so that the others don't emit needless
      // changes.
      if (control.enabled !== isShown) control[isShown ? 'enable' : 'disable']();
    }
  };
  const { refCustomerMessageTypeId, refNotificationTypeId, isAutomaticMessage, numberNightsOperatorId } = controls;
  const deciding: AbstractControl[] = [refCustomerMessageTypeId, refNotificationTypeId, isAutomaticMessage];
  let isFollowing = false;
  // The interval isn't among these controls, although the rule for `endDateOffset` reads it.
  // Choosing `once` takes effect through `intervalChange` of the schedule, which sets
  // `fixedEndDate` and so triggers this subscription.
  for (const control of [...deciding, numberNightsOperatorId, controls.fixedEndDate]) {
    control.valueChanges.subscribe(() => {
      // Prevents an endless loop, because enabling a control also emits a change.
      if (isFollowing) return;
      isFollowing = true;
      follow();
      isFollowing = false;
    });
  }
  // Angular checks a changed control and its parents, but not its siblings. Without this, raising
  // the minimum from 2 to 5 would leave a maximum of 4 valid.
  controls.numberNightsFilter.valueChanges.subscribe(() => controls.numberNightsFilterMax.updateValueAndValidity());
  follow();
  return form;
}

/** Clears the option "unlimited" for automatic messages, because they need a limit. */
export function setLimitVal({ controls }: MessageForm): void {
  const isUnlimited = controls.sentAfterManual.value === MessageSendLimit.none;
  if (controls.isAutomaticMessage.value && isUnlimited) controls.sentAfterManual.setValue(null);
}
