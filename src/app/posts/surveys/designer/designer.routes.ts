/*
 * Defines the addresses for surveys, questions and scales, each with a list at the empty path and
 * a form below it. The dynamic imports load the code of a page only when its route needs it.
 */
import type { Routes } from '@angular/router';

// If an address contains "new" instead of an id, the page creates a new entry.

export const surveyRoutes: Routes = [
  { path: '', pathMatch: 'full', loadComponent: () => import('./survey-root.page').then((m) => m.SurveyRootComponent) },
  {
    path: ':surveyId',
    // The parameter has the same name as the required input of the form, which receives it as a
    // string.
    loadComponent: () => import('./survey-form.page').then((m) => m.SurveyFormComponent),
  },
];

export const questionRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('../questions/survey-questions.page').then((m) => m.SurveyQuestionsComponent),
  },
  {
    path: ':questionId',
    loadComponent: () => import('../questions/question-form.component').then((m) => m.QuestionFormComponent),
  },
];

export const scaleRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('../scales/survey-scales.page').then((m) => m.SurveyScalesComponent),
  },
  {
    path: ':scaleId',
    loadComponent: () => import('../scales/scale-form.page').then((m) => m.ScaleFormComponent),
  },
];
