import { isOn } from '../../../core/stored-values.model';
import { type Label, ModuleId } from '../../../labels/label.model';
import { modulesAround } from '../../rule-needs.model';

const byModuleAndName = (a: Label, b: Label) =>
  (a.moduleId[0] ?? 0) - (b.moduleId[0] ?? 0) || (a.tagName ?? '').localeCompare(b.tagName ?? '');

/**
 * All labels, including the buildings' own fields. A label of several modules appears once for each, with the module's name.
 */
export function sqlLabels(labels: readonly Label[], words: Record<string, string>): Label[] {
  const names: Record<number, string | undefined> = {
    [ModuleId.stay]: words['guestAlt'] || 'Guest',
    [ModuleId.task]: 'Task',
    [ModuleId.room]: words['roomAlt'] || 'Room',
    [ModuleId.post]: 'Post',
    [ModuleId.invoice]: 'Invoice',
    [ModuleId.company]: 'Company',
    [ModuleId.label]: 'Label',
    [ModuleId.building]: 'Building',
    [ModuleId.contact]: 'Contact',
    [ModuleId.option]: 'Option',
  };
  const inModule = (label: Label, module: number | undefined): Label => {
    const moduleNames = names[module ?? 0] ?? '';
    return { ...label, moduleId: module ? [module] : [], moduleNames, tagName: `${label.tagName} - ${moduleNames}` };
  };
  const ofBuildings = labels.find((label) => isOn(label.buildingstructure))?.additionalInfo ?? [];
  return [
    ...labels.flatMap((label) =>
      (label.moduleId.length ? label.moduleId : [undefined]).map((module) => inModule(label, module)),
    ),
    ...ofBuildings.map((label) => inModule(label, ModuleId.building)),
  ].sort(byModuleAndName);
}

/** The labels of a module and of the modules that contain its records. A label that belongs to several appears once. */
export function filterLabels(
  all: readonly Label[],
  module: number | null | undefined,
  isAboutContacts: boolean,
): Label[] {
  const isStayOnly = (label: Label) => isAboutContacts && module === ModuleId.stay && isOn(label.isguestinstance);
  return distinct(
    all.filter((label) => {
      const [own = 0] = label.moduleId;
      return own === module ? !isStayOnly(label) : modulesAround(module).includes(own);
    }),
  );
}

export const distinct = (labels: readonly Label[]): Label[] =>
  [...Map.groupBy(labels, ({ tagId }) => tagId).values()].map(([first]) => first!);

/** The object whose standard fields an action on this module can change. Null for standard fields without an object. */
export const objectOfModule: Record<number, number | null | undefined> = {
  [ModuleId.stay]: 1,
  [ModuleId.task]: 2,
  [ModuleId.room]: 4,
  [ModuleId.post]: null,
  [ModuleId.invoice]: 5,
  [ModuleId.company]: 7,
  [ModuleId.label]: 6,
  [ModuleId.building]: 6,
  [ModuleId.contact]: null,
  [ModuleId.option]: 8,
};
