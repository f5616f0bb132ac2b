/*
 * Describes the form in which other records store a label filter. Each row is checked by itself,
 * then the whole expression is read and built into a test. That test is discarded, as only its
 * failure matters, and the rows are returned as entered.
 */
import { field, read } from '../../platform/fields.ts';
import { labelFilter, labelTest } from './label-filter.service.ts';
import { ownLabels } from './labels.service.ts';
import { systemLabels } from './system-labels.service.ts';

const number = field.number().optional();
const brackets = field.wholeNumber(0, 10_000).optional().like(0);
const day = field.text(40).optional().like('2030-01-15');

/**
 * A system label is accepted for every customer, but any other id must be a label of the asker.
 */
const row = {
  connectorId: number,
  numberOpenBrackets: brackets,
  negation: number,
  tagId: field
    .id()
    .must(
      'a label of yours',
      (id, asker) => systemLabels.some(({ tagId }) => tagId === id) || ownLabels.find(asker, id),
    ),
  tagValueTypeId: number,
  valueOperatorId: number.like(0),
  valuestring: field.exactText().optional(),
  valueint: number,
  valueintmax: number,
  valuelist: number,
  valuedate: day,
  valuedatemax: day,
  valueuser: number,
  valuecontact: number,
  valuecompany: number,
  numberCloseBrackets: brackets,
};

/** The field for a label filter that is stored in a record, as it was entered. An invalid expression is refused. */
export const storedLabelFilter = field.list(row, 200).map((rows, asker) => {
  labelTest(read(asker, labelFilter, rows, 'Label Filter'));
  return rows;
});
