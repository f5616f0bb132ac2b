/*
 * Defines the form for a staff user and both conversions around it. `userValues` turns a stored
 * record into form values, and `userRequest` turns the values back into a request, on top of the
 * stored record. Rights are a list of names in the form, but a list of options with an `allowed`
 * flag on both other sides.
 */
import { FormGroup, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import { listedIds } from '../../core/stored-values.model';
import type { SecurityOption } from '../../core/user-security.service';
import { dayText } from '../../shared/dates/days';
import { optional, preset, required } from '../../shared/forms/controls';
import type { EmployeeRecord } from './employee-record';

export function userForm() {
  const form = new FormGroup({
    userName: required(),
    firstName: optional(),
    lastName: optional(),
    mobile: optional(),
    guestMasterId: optional<number>(),
    activeFlag: required<number>(),
    notificationFlag: required<number>(),
    defaultNotificationTypeId: required<number>(),
    roleId: required<number>(),
    departmentIds: preset<number[]>([], Validators.required),
    companyId: optional<number>(),
    locations: optional<number>(),
    availableForVal: preset<number[]>([]),
    configOverride: preset(false),
    /** A new password. Only its digest (hash) is sent. */
    password: optional(),
    expiration: optional<DateTime>(),
    /** The names of the user's rights, sorted. */
    security: preset<string[]>([]),
    lnkcustomerrecordviewId: preset<number[]>([]),
    lnkdefaultcustomerrecordviewId: optional<number>(),
  });
  // Users without the right to see stays need no list views.
  const { security, lnkcustomerrecordviewId: views, lnkdefaultcustomerrecordviewId: byDefault } = form.controls;
  // Runs on each change of the rights. Both fields become required with `recordManager` and
  // optional without it. `setValidators` alone doesn't check the value again, so the status is
  // updated after it.
  security.valueChanges.subscribe((rights) => {
    for (const control of [views, byDefault]) {
      control.setValidators(rights.includes('recordManager') ? Validators.required : null);
      control.updateValueAndValidity();
    }
  });
  return form;
}

export type UserForm = ReturnType<typeof userForm>;
type UserValues = ReturnType<UserForm['getRawValue']>;

/** Initial values for a new user. */
export const newUser = { activeFlag: 1, notificationFlag: 1, defaultNotificationTypeId: 0, roleId: 1 };

/**
 * The fields after `...user` replace stored formats that the controls can't use. A right counts as
 * allowed for 1 and for true, because records from the server and records after an edit can differ
 * in this. A default view that isn't among the user's views becomes null: with the views [4, 5]
 * and the default 9, nothing is selected.
 */
export function userValues(user: EmployeeRecord): UserValues {
  const views = listedIds(user.lnkcustomerrecordviewId);
  return {
    ...user,
    departmentIds: listedIds(user.departmentIds),
    configOverride: Number(user.configOverride) === 1,
    security: user.security
      .flatMap(({ securityOptionName, allowed }) => (Number(allowed) === 1 ? [securityOptionName] : []))
      .sort(),
    lnkcustomerrecordviewId: views,
    lnkdefaultcustomerrecordviewId: views.find((id) => id === Number(user.defaultcustomerrecordviewId)) ?? null,
  };
}

export type EmployeeRequest = ReturnType<typeof userRequest>;

/**
 * The save request: the stored record with the form's values, and the password as a digest. `rights` are the rights that the
 * form offered.
 */
export function userRequest(values: UserValues, rights: readonly SecurityOption[], stored?: EmployeeRecord) {
  // An edit starts from a copy of the stored record, so fields without a control are sent back
  // unchanged. A new user gets fixed starting values instead.
  const rest: Partial<EmployeeRecord> & Record<string, unknown> = stored
    ? { ...stored }
    : { isNew: true, systemaccess: true, departmentId: 1 };
  // The order matters: form values replace stored ones, and the fields below replace both. A
  // mobile number keeps only its digits, so "+44 20-7" becomes "44207", and one without digits
  // becomes null. Each offered right is sent with true or false, so a right that was taken away is
  // included as false.
  return {
    ...rest,
    ...values,
    contactPage: false,
    userName: values.userName!.trim(),
    activeFlag: values.activeFlag!,
    roleId: values.roleId!,
    channelPref: values.defaultNotificationTypeId,
    expires: values.expiration && dayText(values.expiration),
    mobile: values.mobile?.replace(/\D/g, '') || null,
    password: values.password || null,
    availableFor: values.availableForVal,
    security: rights.map((right) => ({ ...right, allowed: values.security.includes(right.securityOptionName) })),
  };
}
