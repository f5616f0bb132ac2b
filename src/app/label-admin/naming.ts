import type { FormControl, ValidatorFn } from '@angular/forms';

import { isOn } from '../core/stored-values.model';
import { isReserved, labelRefusals } from '../labels/label-rules.model';
import type { Label } from '../labels/label.model';
import { required } from '../shared/forms/controls';
import { inWords } from '../shared/lists/in-words';

/** The name and the placeholder of a label, which none of the `others` may have. What it is `stored` with, it may keep. */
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

/** Until somebody types a placeholder, it follows the name. */
export function suggestPlaceholder(name: string | null, placeholder: FormControl<string | null>): void {
  if (placeholder.dirty) return;
  const words = name?.toLowerCase().match(/[\p{L}\d]+/gu) ?? [];
  placeholder.setValue(words.join('_'));
}

/** What a deleted label leaves behind. Without the texts, nobody knows. */
export function whatNamesIt(texts: string[] | undefined): string {
  if (!texts) return 'Whether messages hold its placeholder could not be found out.';
  return texts.length ? `Its placeholder would stand unfilled in ${inWords(texts)}.` : '';
}

/** What goes by the buildings, and stops once no label, or another one, holds them; nothing where there are none yet. */
export function whatNeedsBuildings(labels: readonly Label[]): string {
  const structure = labels.find(({ buildingstructure }) => isOn(buildingstructure));
  return structure?.values?.length
    ? `Your buildings are the values of "${structure.tagName}". Without them, new charges are made without the taxes of the building's place, and no room has a building in rates, filters, messages and reports.`
    : '';
}

/** Before the stays' values become one of their contact; nothing where no value is lost. */
export function contactQuestion({ tagName }: Partial<Label>, guests: number | undefined) {
  if (guests === 0) return undefined;
  const who = guests
    ? `${guests} ${guests === 1 ? 'guest has' : 'guests have'} different values of "${tagName}" for their stays.`
    : `Whether guests have different values of "${tagName}" for their stays could not be found out.`;
  return {
    title: 'One value for all stays?',
    message: `${who} Only the one of the newest stay is kept. The others are lost, also when you link the label to the stay again.`,
  };
}

export const typeQuestion = ({ tagName }: Partial<Label>) => ({
  title: 'Change the value type?',
  message: `What is entered for "${tagName}" doesn't fit the new type and is removed.`,
});
