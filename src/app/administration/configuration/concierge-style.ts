/*
 * Converts between the stored style record, the flat form and the body of the save request. The
 * record keeps the switches of three screens as JSON text, so `styleValues` unpacks them into
 * separate fields and `styleBody` packs them again. `styleBody` also calls `styleValues` on the
 * stored record, to find out which values existed before. A new switch therefore has to be added
 * to the form and to both functions.
 */
import { type FormControl, FormGroup } from '@angular/forms';

import { parsedJson } from '../../core/stored-values.model';
import { optional } from '../../shared/forms/controls';
import { type StyleColor, styleColors, type WebConciergeConfig } from './configuration.model';

/**
 * Creates one control for each key of `styleColors`, so a new color there gets its control without
 * a change here. `Object.fromEntries` loses the key names, hence the cast.
 */
const colorControls = () =>
  Object.fromEntries(Object.keys(styleColors).map((name) => [name, optional()])) as Record<
    StyleColor,
    FormControl<string | null>
  >;

/**
 * A function rather than a constant, so that each call returns its own controls.
 */
export const styleForm = () =>
  new FormGroup({
    webConfigHomeFeed: optional<boolean>(),
    webConfigHomeRating: optional<boolean>(),
    webConfigHomeRequests: optional<boolean>(),
    webConfigHomeWeather: optional<boolean>(),
    chatImage: optional(),
    webConfigCheckinFeed: optional<boolean>(),
    webConfigCheckinRequests: optional<boolean>(),
    webConfigCheckinWeather: optional<boolean>(),
    webConfigFeedbackFeed: optional<boolean>(),
    customHomeHeading: optional(),
    background: optional(),
    ...colorControls(),
    bodyFont: optional(),
    headingFont: optional(),
    titleFont: optional(),
    navFont: optional(),
  });

type StyleValues = ReturnType<ReturnType<typeof styleForm>['getRawValue']>;

/** The form's values from a stored record. Missing values are undefined. The server never returns the body font. */
export function styleValues(style: WebConciergeConfig): Partial<Record<keyof StyleValues, unknown>> {
  const [home, checkIn, feedback] = [
    parsed(style.homeDisplay),
    parsed(style.checkInDisplay),
    parsed(style.feedbackDisplay),
  ];
  // The spread supplies the colors, fonts and texts, whose names are the same in the record and
  // the form. `bodyFont` must follow the spread to override it.
  return {
    ...style,
    bodyFont: undefined,
    webConfigHomeFeed: home['feed'],
    webConfigHomeRating: home['rating'],
    webConfigHomeRequests: home['requests'],
    webConfigHomeWeather: home['weather'],
    chatImage: home['chatIcon'],
    webConfigCheckinFeed: checkIn['feed'],
    webConfigCheckinRequests: checkIn['requests'],
    webConfigCheckinWeather: checkIn['weather'],
    webConfigFeedbackFeed: feedback['feed'],
  };
}

/** The body of the save request. Values that were never set are left out; removed values are null. */
export function styleBody(values: StyleValues, style: WebConciergeConfig) {
  const stored = styleValues(style);
  // Takes the form's value unless it's empty; false is kept, because `??` replaces only null and
  // undefined. For an empty field the stored value decides: if `navColor` was '#fff' and is now
  // null, null is sent; if it was missing, the result is undefined and `JSON.stringify` leaves it
  // out.
  const sent = (name: keyof StyleValues) => values[name] ?? (stored[name] === undefined ? undefined : null);
  const each = (...names: (keyof StyleValues)[]) => Object.fromEntries(names.map((name) => [name, sent(name)]));
  // Some names differ between record and request: `checkInDisplay` is sent as `checkinDisplay`,
  // and `background` as `bgImage`. `bodyFont` doesn't use `sent`, because its stored value is
  // unknown here: an empty field is left out, not sent as null.
  return {
    homeDisplay: JSON.stringify({
      requests: sent('webConfigHomeRequests'),
      feed: sent('webConfigHomeFeed'),
      weather: sent('webConfigHomeWeather'),
      rating: sent('webConfigHomeRating'),
      chatIcon: sent('chatImage'),
    }),
    checkinDisplay: JSON.stringify({
      requests: sent('webConfigCheckinRequests'),
      feed: sent('webConfigCheckinFeed'),
      weather: sent('webConfigCheckinWeather'),
    }),
    feedbackDisplay: JSON.stringify({ feed: sent('webConfigFeedbackFeed') }),
    bgImage: sent('background'),
    bodyFont: values.bodyFont || undefined,
    ...each('bodyBackground', 'sectionBackground', 'sectionColor', 'headingBackground', 'headingColor'),
    ...each('headingFont', 'titleFont', 'titleColor', 'navBackground', 'navColor', 'navFont'),
    ...each('buttonColor', 'foodBackground', 'foodColor'),
    configId: style.webConciergeConfigId,
    customHomeHeading: sent('customHomeHeading'),
  };
}

function parsed(json: string | null | undefined): Record<string, unknown> {
  // `Object` turns null and undefined into an empty object, so a screen without stored settings
  // gives undefined for each switch instead of an error.
  return Object(parsedJson(json)) as Record<string, unknown>;
}
