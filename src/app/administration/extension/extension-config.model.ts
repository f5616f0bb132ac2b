import type { Flag, LabelValue } from '../../labels/label.model';

/** A label that the extension fills in. Fields that aren't listed here are sent back unchanged. */
export interface ExtensionLabel {
  tagId: number;
  tagName: string;
  valueTypeName: string;
  extensionActive: Flag;
  selectorList?: string[] | null;
  tagOrder?: number;
  selector?: string;
}

export interface ExtensionLabels {
  building?: ExtensionLabel[];
  room?: ExtensionLabel[];
}

/** A CSS selector for a web page. Selectors of the same type are alternatives that find the same information. */
export interface ExtensionSelectorOption {
  extensionSelectorTypeId: number;
  selector: string;
  selectorName: string;
}

export interface ExtensionSettings {
  selectedLabels: ExtensionLabel[];
  labelDefaults: LabelValue[];
}

/** The selectors that users can choose from: the first of each type. */
export const offeredSelectors = (all: ExtensionSelectorOption[]): ExtensionSelectorOption[] =>
  all.filter(
    (option) => option === all.find((first) => first.extensionSelectorTypeId === option.extensionSelectorTypeId),
  );

/** Adds the alternatives to the chosen selectors, i.e. all selectors of the same types. */
export function withAlternatives(chosen: readonly string[], all: ExtensionSelectorOption[]): string[] {
  const types = all.filter(({ selector }) => chosen.includes(selector)).map((option) => option.extensionSelectorTypeId);
  return all.filter((option) => types.includes(option.extensionSelectorTypeId)).map(({ selector }) => selector);
}
