/*
 * Builds the sharing part of a report's form and converts it into members of a request. Two
 * switches determine both which fields are enabled and which values are passed on.
 */
import { FormGroup } from '@angular/forms';

import { preset, required } from '../../shared/forms/controls';
import type { ReportSharing } from '../report.model';

/** The form of `app-report-sharing`. Fields that don't apply are disabled. */
export function sharingForm() {
  const form = new FormGroup({
    shareWithUsers: preset(false),
    isNotify: preset(false),
    sharedusers: required<number[]>(),
    sharestatusId: required<number>(),
    notificationmessage: required(),
  });
  const { shareWithUsers, isNotify, sharedusers, sharestatusId, notificationmessage } = form.controls;
  // Disabled controls aren't validated, so a hidden required field can't block saving. With
  // sharing on and notifying off, the users and the kind are required, but the message isn't.
  const follow = () => {
    const turn = (isOn: boolean) => (isOn ? 'enable' : 'disable');
    for (const control of [sharedusers, sharestatusId]) control[turn(shareWithUsers.value)]();
    notificationmessage[turn(shareWithUsers.value && isNotify.value)]();
  };
  for (const control of [shareWithUsers, isNotify]) control.valueChanges.subscribe(follow);
  // `valueChanges` doesn't report the starting values. Without this call, the three required
  // fields would be enabled at first.
  follow();
  return form;
}

export type SharingForm = ReturnType<typeof sharingForm>;

/** Converts the form for a request. Hidden fields are left out. */
export function sharingOf(form: SharingForm): ReportSharing {
  const { shareWithUsers, sharedusers, sharestatusId, isNotify, notificationmessage } = form.getRawValue();
  // An empty object leaves the caller's own members untouched when it is spread over them.
  if (!shareWithUsers) return {};
  return {
    sharedusers: sharedusers ?? [],
    sharestatusId,
    ...(isNotify && { isNotify, notificationmessage: notificationmessage ?? '' }),
  };
}
