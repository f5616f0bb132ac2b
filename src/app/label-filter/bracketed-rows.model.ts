import type { LabelFilterRow } from './label-filter.model';

/**
 * "( Number of Adults > 1 And Parking ) Or NOT VIP", as the builder leaves it and as the lists are asked.
 * The tests of both sides read it, so that the one can't drift from the other.
 */
export const bracketedRows = (adults: number, parking: number, vip: number): LabelFilterRow[] => [
  {
    numberOpenBrackets: 1,
    tagId: adults,
    tagValueTypeId: 3,
    moduleId: 1,
    isguestinstance: 1,
    valueOperatorId: 1,
    valueint: 1,
  },
  { connectorId: 1, tagId: parking, tagValueTypeId: 1, moduleId: 1, isguestinstance: 1, numberCloseBrackets: 1 },
  { connectorId: 2, negation: 1, tagId: vip, tagValueTypeId: 1, moduleId: 1 },
];
