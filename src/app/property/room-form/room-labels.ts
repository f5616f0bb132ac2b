import { isOn } from '../../core/stored-values.model';
import type { Label, LabelValue } from '../../labels/label.model';
import type { AssignedLabel } from '../../rooms/room.model';
import { typedLines } from './assigned-entry';

type Place = 'building' | 'field' | 'assigned';

/** The part of the room form in which a label is edited. */
export const placeOf = (label: Pick<Label, 'buildingstructure' | 'updateGuestDisplay'>): Place =>
  isOn(label.buildingstructure) ? 'building' : Number(label.updateGuestDisplay) === 1 ? 'field' : 'assigned';

export const labelsAt = (place: Place, room: { assignedLabels?: AssignedLabel[] } | undefined): AssignedLabel[] =>
  (room?.assignedLabels ?? [])
    .filter((entry) => placeOf(entry) === place)
    .map((entry) => (place === 'field' ? { ...entry, valuestring: typedLines(entry.valuestring) } : entry));

/** Combines the label values from the three parts of the room form. If there is no building label, the stored entry is kept. */
export function mergedLabels(
  stored: { assignedLabels?: AssignedLabel[] } | undefined,
  entered: { assigned: AssignedLabel[]; fields: LabelValue[]; building: number | null },
  buildingLabel: Label | undefined,
): AssignedLabel[] {
  const { assigned, fields, building } = entered;
  const chosen = buildingLabel && (building ? [{ ...buildingLabel, valuelist: building }] : []);
  return [...assigned, ...(fields as AssignedLabel[]), ...(chosen ?? labelsAt('building', stored))];
}
