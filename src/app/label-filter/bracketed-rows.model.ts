import type { LabelFilterRow } from './label-filter.model';

/**
 * The filter "( Number of Adults > 1 And Parking ) Or NOT VIP", as the editor creates it and requests contain it. The tests of
 * the console and of the server use it, so that both agree on the format.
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
