/*
 * Builds the parameters for a period, each paired with a function that reads the chosen value. A
 * report lists the parameter and calls the function while it computes, so the question and its
 * reading share one placeholder and one limit.
 */
import { ParameterType } from '../../../../src/app/reports/report.model.ts';
import { calendarOf } from '../../../platform/days.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { type Chosen, type Parameter, valueOf } from '../report.ts';

/** A report parameter for the number of days or months. */
export function span(reportparameterId: number, unit: 'Days' | 'Months', counted: string, most: number) {
  // The placeholder comes from the unit and is the key of the answer, so a report can have only
  // one span for each unit.
  const parameter: Parameter = {
    reportparameterId,
    parametername: unit,
    parameterdescription: `${counted}; ${most} at most`,
    parametertypeId: ParameterType.number,
    placeholder: unit.toLowerCase(),
    most,
  };
  /** The numbers from 0 to one less than the chosen number. */
  const steps = (asker: Asker, chosen: Chosen): number[] =>
    Array.from({ length: valueOf(asker, chosen, parameter, field.wholeNumber(1, most).or(1)) }, (_, step) => step);
  return { parameter, steps };
}

/** A report parameter for the first day. */
export function firstDay(reportparameterId: number) {
  const parameter: Parameter = {
    reportparameterId,
    parametername: 'First Day',
    parameterdescription: 'If you leave this empty, the report always starts today',
    parametertypeId: ParameterType.date,
    placeholder: 'start',
    mayBeEmpty: true,
  };
  // Today is worked out at each call and not when the parameter is created, because the parameter
  // lives as long as the server runs.
  const day = (asker: Asker, chosen: Chosen): string =>
    valueOf(asker, chosen, parameter, field.day().optional()) ?? calendarOf(asker)();
  return { parameter, day };
}
