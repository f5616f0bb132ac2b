import type { RoomRecord } from './room.model';

export interface RoomTextOptions {
  /** Shows the building and its place in place of the room type. */
  detailed: boolean;
  withoutType: boolean;
}

/** The text for a room in lists and select fields. */
export function roomText(room: RoomRecord, { detailed, withoutType }: RoomTextOptions): string {
  const { LocationNumber, buildingName, city, state } = room;
  if (detailed) {
    const place = city && state ? ` - ${city}, ${state}` : '';
    return LocationNumber + (buildingName ? ` (${buildingName}${place})` : place);
  }
  const type = withoutType ? '' : room.roomTypeName?.trim();
  return LocationNumber + (type ? ` (${type})` : '');
}
