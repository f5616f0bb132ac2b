import { field } from '../../platform/fields.ts';
import { labels, ownLabels } from './labels.service.ts';

/** The field for the id of a label that has this type of value. */
export const labelField = (type: number, title: string) =>
  field
    .idOf(ownLabels)
    .must('a label of the fitting type', (id, { store }) => labels(store).get(id)!.tagValueTypeId === type)
    .optional()
    .like(null)
    .titled(title);
