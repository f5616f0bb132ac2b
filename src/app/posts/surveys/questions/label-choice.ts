import { type Label, LabelValueType, ModuleId } from '../../../labels/label.model';

const markers = new Map<number, string>([
  [ModuleId.stay, 'Guest'],
  [ModuleId.task, 'Task'],
  [ModuleId.room, 'Room'],
  [ModuleId.label, 'Label'],
]);

export const askedModules = [...markers.keys()];

/**
 * The labels whose values a question can ask for. Labels with a contact or a company are excluded, because guests can't choose
 * from these lists.
 */
export function labelChoice(labels: Label[]): { value: number; text: string }[] {
  const namesRecord = ({ tagValueTypeId: type }: Label) =>
    type === LabelValueType.contact || type === LabelValueType.company;
  const marked = ({ moduleId }: Label) => moduleId.flatMap((id) => markers.get(id) ?? []);
  return labels
    .filter((label) => label.tagValueTypeId && marked(label).length)
    .filter((label) => !(label.moduleId.includes(ModuleId.stay) && namesRecord(label)))
    .sort((a, b) => a.moduleId[0]! - b.moduleId[0]! || a.tagName.localeCompare(b.tagName))
    .map((label) => ({ value: label.tagId, text: `${label.tagName} (${marked(label).join(', ')})` }));
}
