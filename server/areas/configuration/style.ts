/*
 * Reads and saves the look of a customer's guest app: colours, fonts, a background, a heading and
 * three display settings. The display settings arrive and are stored as JSON texts, so the form
 * parses and checks each one into an object, and saving merges that object into the stored text
 * before writing it back. Reading and saving both start from the guest app that guestAppOf finds
 * for the call.
 */
import { type StyleColor, styleColors } from '../../../src/app/administration/configuration/configuration.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Fields, partial, read } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { changeGuestApp, guestAppOf, ownGuestApps } from './guest-app.ts';

const shown = field.flag().map(Boolean);

const font = field.text(100).optional();
const color = field.color().optional();

/** The field for a JSON text that contains some of these settings. */
const display = (members: Fields) =>
  field
    .text(2000)
    .map((json, asker) => read(asker, partial(members), parsed(json), 'display'))
    .or({})
    .like('{"feed":true}');

export const styleForm = {
  configId: field.idOf(ownGuestApps).optional(),
  homeDisplay: display({ requests: shown, feed: shown, weather: shown, rating: shown, chatIcon: optionalFile }),
  checkInDisplay: display({ requests: shown, feed: shown, weather: shown }).sentAs('checkinDisplay'),
  feedbackDisplay: display({ feed: shown }),
  ...partial({
    ...(Object.fromEntries(Object.keys(styleColors).map((name) => [name, color])) as Record<StyleColor, typeof color>),
    background: optionalFile.sentAs('bgImage'),
    bodyFont: font,
    headingFont: font,
    titleFont: font,
    navFont: font,
    customHomeHeading: field.text(500).optional(),
  }),
};

export function styleOf(call: Call) {
  const { id, style } = guestAppOf(call);
  // A list with one entry, or an empty one while the app has no style.
  return style ? [{ ...style, webConciergeConfigId: id }] : [];
}

/**
 * Saves the style. Values that are missing in the request stay as they are, also within the JSON texts. Null clears a value.
 */
export function saveStyle(call: Call<typeof styleForm>) {
  // Takes configId out, so that it doesn't end up in the stored style.
  const { configId: _checked, ...sent } = call.sent;
  const { style } = guestAppOf(call);
  // Sent settings win over stored ones: stored {"feed":true,"weather":true} with feed sent as
  // false gives {"feed":false,"weather":true}.
  const merged = (name: 'homeDisplay' | 'checkInDisplay' | 'feedbackDisplay') =>
    JSON.stringify({ ...(parsed(style?.[name] ?? '{}') as object), ...sent[name] });
  // The merged texts must come last, because sent holds these three settings as objects, which
  // would otherwise replace the stored texts.
  return changeGuestApp(call, {
    style: {
      ...style,
      ...sent,
      homeDisplay: merged('homeDisplay'),
      checkInDisplay: merged('checkInDisplay'),
      feedbackDisplay: merged('feedbackDisplay'),
    },
  });
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    throw new Refusal(400, '"display" must be JSON');
  }
}
