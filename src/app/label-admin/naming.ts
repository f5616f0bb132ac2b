import type { FormControl, ValidatorFn } from '@angular/forms';

import { isOn } from '../core/stored-values.model';
import { isReserved, labelRefusals } from '../labels/label-rules.model';
import type { Label } from '../labels/label.model';
import { required } from '../shared/forms/controls';
import { inWords } from '../shared/lists/in-words';

/**
 * The controls for the name and the placeholder of a label. Both must be different from those in `others`. A stored placeholder
 * is valid even if it is reserved.
 */
export function namingControls(others: () => readonly Label[], stored: () => Partial<Label> | undefined) {
  const unique =
    (field: 'tagName' | 'placeholderident'): ValidatorFn =>
    ({ value }) =>
      value && others().some((label) => label[field] === (value as string).trim())
        ? { taken: labelRefusals.taken }
        : null;
  const free: ValidatorFn = ({ value }) =>
    value && value !== stored()?.placeholderident && isReserved(value as string)
      ? { reserved: labelRefusals.reserved }
      : null;
  return { tagName: required(unique('tagName')), placeholderident: required(free, unique('placeholderident')) };
}

/** Derives the placeholder from the name, unless the user has edited it. */
export function suggestPlaceholder(name: string | null, placeholder: FormControl<string | null>): void {
  if (placeholder.dirty) return;
  const words = name?.toLowerCase().match(/[\p{L}\d]+/gu) ?? [];
  placeholder.setValue(words.join('_'));
}

/**
 * Warns which texts still contain the placeholder of a label that is deleted. `texts` is undefined if they couldn't be loaded.
 */
export function whatNamesIt(texts: string[] | undefined): string {
  if (!texts) return "The console couldn't find out whether messages use the placeholder of this label.";
  return texts.length ? `The placeholder of this label would stay empty in ${inWords(texts)}.` : '';
}

/** Warns what no longer works if the present label no longer holds the buildings. Empty if there are no buildings yet. */
export function whatNeedsBuildings(labels: readonly Label[]): string {
  const structure = labels.find(({ buildingstructure }) => isOn(buildingstructure));
  return structure?.values?.length
    ? `Your buildings are the values of "${structure.tagName}". Without this label, rooms have no building. New charges then have no taxes of the building's address.`
    : '';
}

/**
 * The question before the values of several stays are replaced by a single value of their contact. Undefined if no value would
 * be lost.
 */
export function contactQuestion({ tagName }: Partial<Label>, guests: number | undefined) {
  if (guests === 0) return undefined;
  const who = guests
    ? `${guests} ${guests === 1 ? 'guest has' : 'guests have'} different values of "${tagName}" for their stays.`
    : `The console couldn't find out whether guests have different values of "${tagName}" for their stays.`;
  return {
    title: 'One value for all stays?',
    message: `${who} Only the value of the newest stay is kept. The other values are lost. You can't bring them back.`,
  };
}

export const typeQuestion = ({ tagName }: Partial<Label>) => ({
  title: 'Change the value type?',
  message: `The present values of "${tagName}" don't fit the new type. They are removed.`,
});
