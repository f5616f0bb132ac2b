import type { Flag, LabelValue } from '../../labels/label.model';

/** Its other members go back as they came. */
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

/** Those of one type are alternatives for the same thing on a page. */
export interface ExtensionSelectorOption {
  extensionSelectorTypeId: number;
  selector: string;
  selectorName: string;
}

export interface ExtensionSettings {
  selectedLabels: ExtensionLabel[];
  labelDefaults: LabelValue[];
}

/** The first of each type stands for all of them. */
export const offeredSelectors = (all: ExtensionSelectorOption[]): ExtensionSelectorOption[] =>
  all.filter((one) => one === all.find((first) => first.extensionSelectorTypeId === one.extensionSelectorTypeId));

/** The chosen selectors with all their alternatives. */
export function withAlternatives(chosen: readonly string[], all: ExtensionSelectorOption[]): string[] {
  const types = all.filter(({ selector }) => chosen.includes(selector)).map((one) => one.extensionSelectorTypeId);
  return all.filter((one) => types.includes(one.extensionSelectorTypeId)).map(({ selector }) => selector);
}
