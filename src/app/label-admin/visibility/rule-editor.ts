import { inject } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Observable } from 'rxjs';

import type { LoadedList } from '../../core/requests/loaded-list';
import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import type { OpenDialog } from '../../shared/dialogs/dialog';
import { Editor } from '../../shared/forms/editor';
import { editedRow } from '../../shared/forms/edited-row';

/**
 * Creates the editor of a rule's dialog, which returns true when the rule was saved. A stored rule is copied before it is
 * edited. A new one is changed directly, so that the page can offer the same input when the dialog is opened again.
 * Declare the form with `satisfies ControlsOf<Rule>`, because its controls can't be checked here.
 */
export function ruleEditor<Rule extends object>(
  form: FormGroup,
  dialog: OpenDialog<Partial<Rule>, boolean>,
  isNew: boolean,
  rules: { list: LoadedList<Rule>; id: keyof Rule },
  save: (rule: Rule) => Observable<string>,
) {
  const notices = inject(NoticeService);
  if (isNew) {
    form.reset(dialog.data);
    form.valueChanges.subscribe((values) => Object.assign(dialog.data, values));
  }
  return new Editor({
    form,
    values: (rule) => rule,
    ...editedRow<Rule>(
      () => (isNew ? undefined : (dialog.data as Rule)),
      rules.id,
      () => rules.list.newest(),
    ),
    save: (values, stored) => save(basedOn(stored, { ...dialog.data, ...values } as Rule)),
    saved: (message: string) => {
      void notices.show(message);
      dialog.close(true);
    },
  });
}
