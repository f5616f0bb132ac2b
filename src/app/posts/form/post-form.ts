/*
 * Defines the controls of the post form and converts between a stored post and the values of these
 * controls. `postForm` builds the form with its defaults, `postValues` splits the stored times
 * into day and time and cuts nested entries down to the fields of a row, and `showWindow` joins
 * day and time again for saving. The value types are inferred from `postForm`, so a control added
 * there appears in them as well.
 */
import { type AbstractControl, FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { isOn } from '../../core/stored-values.model';
import { dayAndTime, utcAt } from '../../shared/dates/days';
import { optional, preset, required } from '../../shared/forms/controls';
import { RowList } from '../../shared/forms/row-list';
import { MediaType, type PostItem, videoId } from '../post.model';

/**
 * Checks the address of a media row according to the type chosen in the same row, which it reads
 * through the parent group. As long as the control has no parent, the rule for pictures applies.
 * An empty value is left to `required`. For a video, "watch?v=abc" passes; for a picture,
 * "/files/a.png" does.
 */
function fitsItsType({ value, parent }: AbstractControl<string | null>) {
  if (!value) return null;
  if (parent?.get('mediaTypeId')?.value === MediaType.video)
    return videoId(value) ? null : { link: 'This link must contain "v="' };
  return /^(https?:\/\/|\/files\/)/i.test(value.trim()) ? null : { link: 'The address must start with https://' };
}

/** The default start of a new post is now. */
export function fromNow() {
  const { day: startDay, time: startTime } = dayAndTime(new Date().toISOString());
  return { startDay, startTime };
}

export function postForm() {
  // The row lists receive functions instead of finished groups, so that every row can have
  // controls of its own. With one shared group, typing in one row would change the others.
  const form = new FormGroup({
    title: required(),
    postTypeId: preset(1),
    body: optional(),
    startDay: optional<DateTime>(),
    startTime: optional(),
    stopDay: optional<DateTime>(),
    stopTime: optional(),
    active: preset(true),
    sticky: preset(false),
    allowComments: preset(true),
    otherCustomers: preset<number[]>([]),
    departments: preset<number[]>([]),
    chosenUsers: preset<number[]>([]),
    media: new RowList(
      () => new FormGroup({ mediaTypeId: preset<number>(MediaType.image), mediaURL: required<string>(fitsItsType) }),
    ),
    surveys: new RowList(
      () =>
        new FormGroup({
          questionsurveyId: required<number>(),
          description: optional(),
          restrictSubmission: optional<number>(),
        }),
    ),
    services: new RowList(() => new FormGroup({ serviceItemId: required<number>() })),
    labels: new RowList(() => new FormGroup({ tagId: required<number>(), tagValue: optional<number>() })),
    questions: new RowList(
      () => new FormGroup({ customerQuestionId: required<number>(), responseId: optional<number>() }),
    ),
  });
  // Patching the value leaves the controls pristine. The page relies on this to tell the automatic
  // start from one that the user has entered.
  form.patchValue(fromNow());
  return form;
}

export type PostForm = ReturnType<typeof postForm>;
export type PostValues = ReturnType<PostForm['getRawValue']>;

/**
 * The other customers come both from `customerIds` and from the chosen users, without duplicates
 * and without the own customer. With the own customer 1, the ids [1, 5] and a chosen user of
 * customer 8, the result is [5, 8]. Optional fields that are missing in a row become null, while a
 * list that the post doesn't have stays undefined.
 */
export function postValues(post: PostItem, ownCustomerId: number) {
  const [start, stop] = [dayAndTime(post.startShowing), dayAndTime(post.stopShowing)];
  return {
    ...post,
    startDay: start.day,
    startTime: start.time,
    stopDay: stop.day,
    stopTime: stop.time,
    active: isOn(post.active),
    allowComments: isOn(post.allowComments),
    otherCustomers: [
      ...new Set([...(post.customerIds || []), ...(post.userIds ?? []).map(({ customerId }) => customerId)]),
    ].filter((id) => id !== ownCustomerId),
    chosenUsers: post.userIds?.map(({ userId }) => userId),
    media: post.media?.map(({ mediaTypeId, mediaURL }) => ({ mediaTypeId, mediaURL })),
    surveys: post.surveys?.map(({ questionsurveyId, description = null, restrictSubmission = null }) => ({
      questionsurveyId,
      description,
      restrictSubmission,
    })),
    services: post.services?.map(({ serviceItemId }) => ({ serviceItemId })),
    labels: post.labels?.map(({ tagId, tagValue = null }) => ({ tagId, tagValue })),
    questions: post.questions?.map(({ customerQuestionId, responseId = null }) => ({ customerQuestionId, responseId })),
  };
}

/** The period in which the post is shown. If the last day has no time, the post is shown until its end. */
export const showWindow = ({ startDay, startTime, stopDay, stopTime }: PostValues) => ({
  startShowing: startDay && utcAt(startDay, startTime),
  stopShowing: stopDay && utcAt(stopDay, stopTime || '23:59'),
});
