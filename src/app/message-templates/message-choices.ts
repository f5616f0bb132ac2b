/*
 * Builds the choices that the form of a stored message offers, from the server's lists and the
 * customer's settings. Channels are only filtered, while users, labels and fixed entries become
 * options whose `value` joins a letter to an id, such as `u7` or `t1`. Labels pass through
 * `labelChoices`, which returns options for each module, and the lists for copies and faxes then
 * select from these options by value type. The arrays passed in are left unchanged.
 */
import type { ConfigKey } from '../core/config-keys.model';
import { userTitle } from '../guest-messages/recipient-choices';
import {
  channelParts,
  type MessageMetadata,
  type MessageRecipientOption,
  type MetadataLabel,
  type MetadataUser,
  type ScheduledDayOption,
} from '../guest-messages/stored-message.model';
import { LabelValueType as type, ModuleId } from '../labels/label.model';
import { byCapitals } from '../shared/lists/by-text';

/** The settings and words on which the choices depend, besides the server's lists. */
export interface CustomerSettings {
  /** Returns the value of a setting, or null if it isn't set. */
  check(key: ConfigKey): unknown;
  guestWord: string;
  roomWord: string;
}

/**
 * Labels for users and contacts qualify for copies and faxes alike, an email label only for copies
 * and a phone label only for faxes.
 */
const copyTypes: number[] = [type.email, type.user, type.contact];
const faxTypes: number[] = [type.phone, type.user, type.contact];

/**
 * The channels that the customer can use. Fax must be switched on. Push is hidden only if the guest chat is switched off
 * explicitly.
 */
export function offeredChannels(channels: MessageMetadata['notificationTypes'], { check }: CustomerSettings) {
  // The conversion to a number matters, because the string '0' alone would count as true. An unset
  // setting is null, which becomes 0, so fax stays off.
  const hasFax = Boolean(Number(check('UI_ENABLEFAX')));
  const hasPush = Number(check('SETTINGS_GUESTCHAT') ?? 1) !== 0;
  return channels.filter(({ refNotificationTypeId }) => {
    const { fax, push } = channelParts(refNotificationTypeId);
    return (hasFax || !fax) && (hasPush || !push);
  });
}

/** The choices for recipients, for copies and for faxes. */
export function filterRecipients(users: MetadataUser[], labels: MetadataLabel[], settings: CustomerSettings) {
  const staff = users
    .filter(({ userId }) => userId !== 0)
    .map((user): MessageRecipientOption => ({ title: userTitle(user), value: `u${user.userId}`, type: 'user' }))
    .sort(byCapitals(({ title }) => title));
  const byName = labels
    .filter(({ tagValueTypeId }) => [...copyTypes, ...faxTypes].includes(tagValueTypeId))
    .sort(byCapitals(({ tagName }) => tagName))
    .flatMap((label) => [label.moduleId].flat().flatMap((module) => labelChoices(label, module, settings)));
  // Sorts a copy, because the fax list still needs `byName` in the order of label names. If Desk
  // belongs to module 1 and Owner to modules 1 and 3, the result is Desk and Owner for module 1,
  // then the options of Owner for module 3.
  const byModule = [...byName].sort((a, b) => a.moduleId![0]! - b.moduleId![0]! || a.title.localeCompare(b.title));
  const phones = ([2, 3] as const)
    .filter((place) => Number(settings.check(`UI_GUESTMANAGER_PHONE${place}`)) === 1)
    .map((place) => ({ title: `Guest Phone ${place}`, value: `c${place}`, type: `guestphone${place}` as const }));
  const ofRecord: MessageRecipientOption[] = [
    { title: 'Last Message Sender', value: 'c-1', type: 'lastsender' },
    { title: 'Payee', value: 'p1', type: 'payee' },
    { title: 'Guest', value: 'c0', type: 'guest' },
    ...phones,
  ];
  return {
    messageRecipients: [...ofRecord, ...staff, ...byModule],
    ccbccRecipients: [...staff, ...byModule.filter(({ tagValueTypeId }) => copyTypes.includes(tagValueTypeId!))],
    faxRecipients: [
      ...staff,
      ...byName.filter((option) => !option.isdeal && faxTypes.includes(option.tagValueTypeId!)),
    ],
  };
}

/** The days from which a schedule can count: first the server's own, then date labels. */
export function filterScheduledDay(
  days: MessageMetadata['scheduledDays'],
  labels: MetadataLabel[],
): ScheduledDayOption[] {
  // `isTag` tells from which of the two lists an id comes, since both kinds are plain numbers.
  return [
    ...days.map((day) => ({ id: day.refScheduledDayId, title: day.messageToBeSentOn, isTag: '0' as const })),
    ...labels
      .filter(({ tagValueTypeId }) => tagValueTypeId === type.date)
      .sort(byCapitals(({ tagName }) => tagName))
      .map(({ tagId, tagName }) => ({ id: tagId, title: tagName, isTag: '1' as const })),
  ];
}

function labelChoices(label: MetadataLabel, module: number, words: CustomerSettings): MessageRecipientOption[] {
  const { tagId, tagName, tagValueTypeId } = label;
  const names: Record<number, string> = { [ModuleId.stay]: `${words.guestWord}s`, [ModuleId.room]: words.roomWord };
  const common = { type: 'tag' as const, module: names[module], moduleId: [module], tagValueTypeId };
  const plain = { ...common, title: tagName, value: `t${tagId}` };
  // In the room module, label 1 gives both `d1` and `t1`. The value doesn't contain the module, so
  // a label in two modules can give `t1` twice.
  return module === ModuleId.room
    ? [{ ...common, title: `Deals - ${tagName}`, value: `d${tagId}`, isdeal: 1 }, plain]
    : [plain];
}
