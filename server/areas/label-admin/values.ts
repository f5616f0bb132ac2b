/*
 * Saves and reads the choices of list labels, and sets the base room of a building. The endpoints
 * turn the sent fields into a form and leave the checks and the writing to saveValue. A value
 * carries two kinds of extras: addInfo holds the content of the label's named texts, and
 * additionalInfo holds values of other labels.
 */
import { isOn } from '../../../src/app/core/stored-values.model.ts';
import type { BuildingRoom, LabelListValue } from '../../../src/app/labels/label.model.ts';
import { field, type FieldsOf, partial, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { labels, listValues, ownListValues, sentValue, type StoredListValue } from '../labels/labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { acceptedLabels, labelValues } from '../records/label-values.service.ts';
import { ownRooms, roomTypes } from '../rooms/rooms.service.ts';
import { address, label } from './forms.ts';
import { infoTexts, knownTexts } from './info-texts.ts';
import { saveValue } from './save-value.service.ts';

const value = field.record(ownListValues);

const valueForm = partial({
  valuename: field.text(200).or(''),
  identifier: field.text(200).optional(),
  // 0 inactive, 1 active, 2 a building that can only be offered in options.
  active: field.unread().map((state) => (state === 2 || state === '2' ? 2 : Number(isOn(state)))),
  parenttagvalueId: field.idOf(ownListValues).optional().titled('Parent'),
  discounttemplateId: field.id().optional(),
  address,
} satisfies FieldsOf<LabelListValue, 'tagvalueId' | 'tagValueId' | 'valueOrder' | 'additionalInfo' | 'addInfo'>);

/**
 * The id of a value arrives in two spellings, so each gets a field of its own and the endpoint
 * takes the one that was sent.
 */
const listedValue = {
  ...valueForm,
  before: value.optional().sentAs('tagvalueId'),
  spelledOtherwise: value.optional().sentAs('tagValueId'),
  additionalInfo: labelValues.ifSent().like([]),
};

/** The endpoints for the choices of list labels and for buildings. */
export function addValues(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);

  server.get('/tagging/getAdditionalInfo', 'manage', (call) =>
    ownListValues
      .list(call)
      .flatMap(({ id, additionalInfo }) => (additionalInfo ?? []).map((value) => ({ tagvalueId: id, ...value }))),
  );

  // This address has two uses. It saves a list of values, or adds a single value, whose texts are in `additionalInfo`.
  const either = { label, values: field.list(listedValue).ifSent(), ...valueForm, additionalInfo: field.unread() };
  // The presence of `values` decides between the two uses. An empty list still counts as a list:
  // it saves nothing and returns an empty list.
  unlimited.post('/tagging/saveValue', 'admin', either, (call) => {
    const { label, values, additionalInfo: texts, ...alone } = call.sent;
    if (!values) {
      // The texts could not be read with the other fields, because additionalInfo has a different
      // form in each use. Now that the use is known, they are read as infoTexts.
      const addInfo = knownTexts(label, read(call, infoTexts, texts, 'additionalInfo'));
      return sentValue(saveValue(call, label, null, { ...alone, addInfo }));
    }
    return values.map(({ before, spelledOtherwise, additionalInfo, ...form }) => {
      // With neither id the value is new, and saveValue inserts it.
      const stored = before ?? spelledOtherwise;
      // If additionalInfo wasn't sent, nothing is spread into the form and the stored values stay.
      // An empty list, in contrast, is checked against the stored values and saved.
      const described = additionalInfo && {
        additionalInfo: acceptedLabels(call, stored?.additionalInfo ?? [], additionalInfo),
      };
      return sentValue(saveValue(call, label, stored, { ...form, ...described }));
    });
  });

  const edit = { before: value.sentAs('tagvalueId'), ...valueForm, additionalInfo: infoTexts };
  unlimited.post('/tagging/editValue', 'admin', edit, (call) => {
    const { before, additionalInfo, ...form } = call.sent;
    // The form doesn't name the label, so it is taken from the stored value. The ownership check
    // in saveValue therefore holds here.
    const owner = labels(store).get(before.tagId)!;
    return saveValue(call, owner, before, { ...form, addInfo: knownTexts(owner, additionalInfo) }).addInfo ?? [];
  });

  // Ids that the asker can't find are left out without an error, so the answer can be shorter than
  // the question.
  server.post('/tagging/getLabelValues', 'admin', { tagValueIds: field.list(field.id()) }, (call) =>
    call.sent.tagValueIds.flatMap((id) => ownListValues.find(call, id) ?? []).map(sentValue),
  );

  const building = value.sentAs('tagValueId');
  server.post('/tagging/getbuildingRooms', 'admin', { building }, (call) => roomsOf(call, call.sent.building));

  const baseRoom = { building, customertabletId: field.idOf(ownRooms).optional() };
  unlimited.post('/tagging/saveBuildingBaseRoom', 'admin', baseRoom, (call) => {
    const { building, customertabletId: baseRoomId } = call.sent;
    // A base room has to be among the rooms of the building. Sending none skips this check and
    // clears the base room.
    if (baseRoomId && !roomsOf(call, building).some((room) => room.customertabletId === baseRoomId)) {
      throw new Refusal(400, 'This room is not in this building');
    }
    // The rooms are built from the updated value, so the answer already shows the new base room.
    return roomsOf(call, listValues(store).update(building.id, { baseRoomId }));
  });
}

/** The rooms that have this value, for example all rooms of a building. */
function roomsOf(asker: Asker, { id, baseRoomId }: StoredListValue): BuildingRoom[] {
  // A room belongs to the value if one of its labels has the value's id as its valuelist. Each row
  // repeats the base room of the whole building. tagValues is a JSON string with the labels that
  // have a system field, highest number first: 3, 0 and 8 become 8 and 3.
  const { store } = asker;
  return ownRooms
    .list(asker)
    .filter((room) => room.labels.some(({ valuelist }) => valuelist === id))
    .map((room) => ({
      customertabletId: room.id,
      LocationNumber: room.LocationNumber,
      roomTypeName: roomTypes(store).get(room.roomTypeId ?? 0)?.roomTypeName ?? null,
      TabletStatus: room.TabletStatus,
      valuelist: id,
      baseroom: baseRoomId ?? null,
      tagValues: JSON.stringify(
        room.labels
          .map((held) => ({ ...held, refsystemfieldId: labels(store).get(held.tagId)?.refsystemfieldId ?? 0 }))
          .filter(({ refsystemfieldId }) => refsystemfieldId)
          .sort((a, b) => b.refsystemfieldId - a.refsystemfieldId),
      ),
    }));
}
