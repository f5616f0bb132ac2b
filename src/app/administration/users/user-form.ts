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
    /** What is typed here goes nowhere but into its digest. */
    password: optional(),
    expiration: optional<DateTime>(),
    /** The names of the rights that are given, sorted. */
    security: preset<string[]>([]),
    lnkcustomerrecordviewId: preset<number[]>([]),
    lnkdefaultcustomerrecordviewId: optional<number>(),
  });
  // Who sees no stays needs no list of them.
  const { security, lnkcustomerrecordviewId: views, lnkdefaultcustomerrecordviewId: byDefault } = form.controls;
  security.valueChanges.subscribe((rights) => {
    for (const control of [views, byDefault]) {
      control.setValidators(rights.includes('recordManager') ? Validators.required : null);
      control.updateValueAndValidity();
    }
  });
  return form;
}

type UserValues = ReturnType<ReturnType<typeof userForm>['getRawValue']>;

/** What a new user starts with. */
export const newUser = { activeFlag: 1, notificationFlag: 1, defaultNotificationTypeId: 0, roleId: 1 };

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

/** The whole record, with what was entered, the password as its digest. `rights` are those that the form offered. */
export function userRequest(values: UserValues, rights: readonly SecurityOption[], stored?: EmployeeRecord) {
  const rest: Partial<EmployeeRecord> & Record<string, unknown> = stored
    ? { ...stored }
    : { isNew: true, systemaccess: true, departmentId: 1 };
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
