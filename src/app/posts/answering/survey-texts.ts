import { computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { TranslationService } from '../../core/translation.service';

const untilTheyCome = {
  any_submit: 'Submit',
  attach_file: 'Attach file',
  attach_remove: 'Remove',
  survey_response: 'Your response',
  survey_add_info: 'Additional information',
  survey_file_desc: 'Choose a photo or a file',
  snackbar_surveysubmitted: 'Survey submitted',
};

/** The labels of a survey's fields in the user's language. The pages of the feed load them. */
export function injectSurveyTexts() {
  const loaded = toSignal(inject(TranslationService).translation, { requireSync: true });
  return computed(() => ({ ...untilTheyCome, ...loaded() }));
}
