/*
 * Defines the options of the dashboard and keeps each user's choices for them. Sent options pass
 * `configurationField` and `choicesIn`, and `saveChoices` merges them into the user's one record.
 * On reading, `choicesOf` fills the gaps with defaults and checks the chosen labels again, because
 * a label can disappear after it was saved. Its result feeds both `sentConfiguration`, which
 * builds the dialog's list, and `houseAsChosen`, which adds the user's date labels to the
 * property's settings.
 */
import type { DashboardConfigurationOption, OptionValue } from '../../../src/app/dashboard/dashboard.model.ts';
import { LabelValueType, ModuleId } from '../../../src/app/labels/label.model.ts';
import { field, readPlain, type Sent } from '../../platform/fields.ts';
import type { Asker, OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { type House, houseOf } from '../records/room-nights.service.ts';
import type { HouseDates } from '../rooms/unit-availability.service.ts';
import { livingRows } from './kept-filters.ts';

type Kind = DashboardConfigurationOption['dashboardConfigurationType'];
const { room, stay } = ModuleId;

/** The user's options for the dashboard, in the order of the dialog, with their default values. */
const definitions = {
  showRoomType: ['Show the unit type', 'bool', room, [{ boolValue: 1 }]],
  showCompany: ['Show the company', 'bool', stay, [{ boolValue: 1 }]],
  includePastTasks: ['Show previous tasks', 'bool', room, [{ boolValue: 1 }]],
  includeMessages: ['Show sent messages', 'bool', stay, [{ boolValue: 0 }]],
  roomLabels: ['Labels beside the unit', 'list', room, []],
  guestLabels: ['Labels on the card of a stay', 'list', stay, []],
  roomEvents: ['Dates of a unit to mark', 'date-list', room, []],
  guestEvents: ['Dates of a stay to mark', 'date-list', stay, []],
  availabilityStart: ['Unit available from', 'date', room, [{}]],
  availabilityEnd: ['Unit no longer available from', 'date', room, [{}]],
  blockedFrom: ['Blocked from', 'date-color', stay, [{ colorValue: '#94a3b8' }]],
  blockedUntil: ['Blocked until', 'date-color', stay, [{ colorValue: '#94a3b8' }]],
  billTo: ['Billed to', 'date-color', stay, [{ colorValue: '#f59e6b' }]],
  bgColor: ['Background color of units', 'filter', room, []],
  borderColor: ['Edge color of units', 'filter', room, []],
  stayColor: ['Color of stays, in place of their status', 'filter', stay, []],
} satisfies Record<string, [name: string, kind: Kind, moduleId: number, start: OptionValue[]]>;

export type Property = keyof typeof definitions;
export type Choices = Record<Property, OptionValue[]>;
/**
 * The order of the definitions sets the order of the dialog and also the ids in
 * `sentConfiguration`. A new option in the middle therefore shifts the ids of all that follow it.
 */
const properties = Object.keys(definitions) as Property[];

/**
 * Only properties that were saved at some time are in `choices`. Defaults are not stored, so a
 * changed default reaches each user who has never saved that property.
 */
interface UserDashboard extends OwnedRecord {
  userId: number;
  choices: Partial<Choices>;
}

export const configurations = (store: Store) => store.collection<UserDashboard>('dashboardConfigurations');

/**
 * One shape serves all kinds, so each part may be missing. The label rows are read and built into
 * a test only to find out whether that works: the comma expression drops the result and keeps the
 * rows as they were sent.
 */
const option = {
  boolValue: field.flag().ifSent(),
  listValue: field.id().or(undefined),
  colorValue: field
    .text(7)
    .must('a color', (color) => /^#[\da-f]{6}$/i.test(color))
    .like('#000000')
    .or(undefined),
  labels: field
    .list(field.keptAsSent(), 200)
    .map((rows) => (labelTest(readPlain(labelFilter, rows)), rows as OptionValue['labels']))
    .like([])
    .ifSent(),
};

export const configurationField = field.list({ propertyName: field.text(100), options: field.list(option, 50) }, 100);

/** Reads the sent options. Unknown ones are ignored, because a saved view can come from another version. */
export const choicesIn = (sent: Sent<typeof configurationField>): Partial<Choices> =>
  Object.fromEntries(
    sent
      .filter(({ propertyName }) => Object.hasOwn(definitions, propertyName))
      .map(({ propertyName, options }) => [propertyName, options]),
  );

/** Saves the sent options. All others keep their values. */
export function saveChoices({ store, user }: Asker, choices: Partial<Choices>): void {
  const [own] = configurations(store).by('userId', user.id);
  // The merge is by property, not by single option: a sent list replaces the stored list as a
  // whole, and an empty list clears it.
  if (own) configurations(store).update(own.id, { choices: { ...own.choices, ...choices } });
  else configurations(store).insert({ customerId: user.customerId, userId: user.id, choices });
}

/** The values of all options, with defaults for missing ones. Deleted labels are left out. */
export function choicesOf(
  asker: Asker,
  chosen = configurations(asker.store).by('userId', asker.user.id)[0]?.choices ?? {},
): Choices {
  const entries = properties.map((property) => {
    const [, kind, , start] = definitions[property];
    // `??` uses the default only for a property that was never saved. A saved empty list stays
    // empty: `showCompany` saved as [] becomes 0 in `living`, although its default is 1.
    return [property, living(asker, kind, chosen[property] ?? start)];
  });
  return Object.fromEntries(entries) as Choices;
}

/**
 * Brings the stored options into the form of their kind, whatever was sent for them. Fields that
 * the kind doesn't use are dropped here.
 */
function living(asker: Asker, kind: Kind, options: OptionValue[]): OptionValue[] {
  const chosenLabel = ({ listValue }: OptionValue) => {
    const label = ownLabels.find(asker, listValue);
    // An option of the kind "list" accepts any label of the customer. The other kinds that use a
    // label need one with a date as its value.
    const fits = label && (kind === 'list' || label.tagValueTypeId === LabelValueType.date);
    return fits ? { listValue: label.id, tagName: label.tagName } : undefined;
  };
  // The kinds with a single value read just the first option. The default covers an empty list.
  const [first = {}] = options;
  switch (kind) {
    case 'bool':
      return [{ boolValue: first.boolValue ?? 0 }];
    case 'list':
    case 'date-list':
      return options.flatMap((option) => chosenLabel(option) ?? []);
    case 'date':
    case 'date-color':
      // Spreading undefined adds nothing, so without a valid label the color is still kept.
      return [{ ...chosenLabel(first), colorValue: first.colorValue }];
    case 'filter':
      return options.map(({ colorValue, labels }) => ({ colorValue, labels: livingRows(asker, labels) }));
  }
}

/** The ids of the labels that the user has chosen for an option. */
export const chosenLabels = (options: OptionValue[]): number[] => options.flatMap(({ listValue }) => listValue ?? []);

/**
 * The property's settings for the user's own dashboard. Only there, the date labels that the user has chosen also decide when a
 * unit is available.
 */
export function houseAsChosen(asker: Asker, choices: Choices): House {
  const house = houseOf(asker);
  // The user's labels are added to those of the property and can't remove any. The set drops
  // duplicates: [5] and the chosen [5, 8] give [5, 8].
  const withChosen = (property: keyof HouseDates) => [
    ...new Set([...house.dates[property], ...chosenLabels(choices[property])]),
  ];
  const dates = {
    availabilityStart: withChosen('availabilityStart'),
    availabilityEnd: withChosen('availabilityEnd'),
    blockedFrom: withChosen('blockedFrom'),
    blockedUntil: withChosen('blockedUntil'),
  };
  // A new object, so that one user's choices don't get into the settings that `houseOf` returned.
  return { ...house, dates };
}

export const sentConfiguration = (choices: Choices): DashboardConfigurationOption[] =>
  properties.map((propertyName, index) => {
    // The same three leading entries of the definition go to the dialog. The default is left out,
    // as `choices` already contains it where it applies.
    const [dashboardConfigurationName, dashboardConfigurationType, moduleId] = definitions[propertyName];
    return {
      dashboardConfigurationId: index + 1,
      dashboardConfigurationName,
      dashboardConfigurationType,
      propertyName,
      moduleId,
      options: choices[propertyName],
    };
  });
