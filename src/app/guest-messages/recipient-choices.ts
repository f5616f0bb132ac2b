/*
 * Builds the lists from which recipients are chosen, out of users and labels. Both are sorted,
 * filtered and turned into choices of one shape, users first, and the main list puts two fixed
 * entries before them.
 */
import { LabelValueType, ModuleId } from '../labels/label.model';
import { byCapitals } from '../shared/lists/by-text';
import type { RecipientChoice, RecipientMetadata } from './message.model';
import type { MetadataLabel, MetadataUser } from './stored-message.model';

const addressTypes: number[] = [LabelValueType.email, LabelValueType.user, LabelValueType.contact];

/** The possible recipients: the staff, and labels that contain an address. */
export function recipientChoices(users: MetadataUser[], labels: MetadataLabel[]): Required<RecipientMetadata> {
  // Sorting makes copies, so the caller's arrays keep their order. The user with id 0 is left out.
  const ccbccRecipients = [
    ...users
      .toSorted(byCapitals(({ firstname }) => firstname))
      .filter(({ userId }) => userId !== 0)
      .map((user): RecipientChoice => ({ title: userTitle(user), value: user.userId, type: 'user' })),
    ...labels
      .toSorted(byCapitals(({ tagName }) => tagName))
      .filter(({ tagValueTypeId }) => addressTypes.includes(tagValueTypeId))
      .flatMap(labelChoices),
  ];
  return {
    ccbccRecipients,
    messageRecipients: [
      { title: 'Last Message Sender', value: 'c-1', type: 'lastsender' },
      { title: 'Guest', value: 'c0', type: 'guest' },
      ...ccbccRecipients,
    ],
  };
}

function labelChoices({ tagId, tagName, moduleId }: MetadataLabel): RecipientChoice[] {
  const choice: RecipientChoice = { title: tagName, value: tagId, type: 'tag' };
  // Comparing as strings gives the same result whether the id arrives as a number or as a string.
  const ofRooms = String(moduleId) === String(ModuleId.room);
  // A room label "Pool" gives two choices, "Deals - Pool" and "Pool". Both have the same value, so
  // only `isdeal` and the title tell them apart.
  return ofRooms ? [{ ...choice, title: `Deals - ${tagName}`, isdeal: 1 }, choice] : [choice];
}

export function userTitle({ firstname, lastName, userName }: MetadataUser): string {
  // A name of spaces counts as missing. "Front", "Desk" and "desk1" give "Front Desk (desk1)";
  // without both names only "desk1" is left.
  const name = (firstname?.trim() ? firstname : '') + (lastName?.trim() ? ` ${lastName}` : '');
  return name ? `${name} (${userName})` : userName;
}
