import { field } from '../../platform/fields.ts';
import { labels, ownLabels } from './labels.service.ts';

/** A label whose value is read as this type. */
export const labelField = (type: number, title: string) =>
  field
    .idOf(ownLabels)
    .must('a label of the fitting type', (id, { store }) => labels(store).get(id)!.tagValueTypeId === type)
    .optional()
    .like(null)
    .titled(title);
