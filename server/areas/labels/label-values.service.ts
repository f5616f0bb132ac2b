import { type LabelValue, LabelValueType as type } from '../../../src/app/labels/label.model.ts';
import { isOn, list, optionalDay, optionalNumber, optionalText, record, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { findLabel, listValues } from './labels.service.ts';

/** The label values that a form has sent, each as its label's type wants it. Empty ones are left out. */
export function readLabelValues(store: Store, customerId: number, sent: unknown): LabelValue[] {
  return list(sent, 'labels', 1000).flatMap((entry) => {
    const values = record(entry, 'labels');
    const label = findLabel(store, customerId, wholeNumber(values['tagId'], 'tagId'));
    if (!label) throw new Refusal(400, 'One of the fields does not exist any more');
    const { id: tagId, tagName, tagValueTypeId } = label;
    const id = (name: string) => optionalNumber(values[name], tagName) || undefined;
    const value = ((): Omit<LabelValue, 'tagId'> => {
      switch (tagValueTypeId) {
        case type.yesNo:
          return { valuebool: isOn(values['valuebool']) ? 1 : undefined };
        case type.number:
          return { valueint: optionalNumber(values['valueint'], tagName) };
        case type.date:
          return { valuedate: optionalDay(values['valuedate'], tagName) };
        case type.user:
          return { valueuser: id('valueuser') };
        case type.contact:
          return { valuecontact: id('valuecontact') };
        case type.company:
          return { valuecompany: id('valuecompany') };
        case type.list:
        case type.buildingList: {
          const choice = id('valuelist');
          if (choice && listValues(store).get(choice)?.tagId !== tagId) throw new Refusal(400, `"${tagName}" has no such choice`);
          return { valuelist: choice };
        }
        default:
          return { valuestring: optionalText(values['valuestring'], tagName, 5000)?.trim() || undefined };
      }
    })();
    return Object.values(value).some((held) => held !== undefined) ? [{ tagId, ...value }] : [];
  });
}
