import { inject } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { OpenDialog } from '../../shared/dialogs/dialog';
import { Editor } from '../../shared/forms/editor';

/**
 * The editor of a rule's dialog, which closes with true once it is saved. A stored rule is edited as a copy. A new one is
 * filled in as the user goes, so that the page can offer it again.
 */
export function ruleEditor<Rule extends object>(
  form: FormGroup,
  dialog: OpenDialog<Partial<Rule>, boolean>,
  isNew: boolean,
  save: (rule: Rule) => Observable<string>,
) {
  const notices = inject(NoticeService);
  form.reset(dialog.data);
  if (isNew) form.valueChanges.subscribe((values) => Object.assign(dialog.data, values));
  return new Editor({
    form,
    save: (values) => save({ ...dialog.data, ...values } as Rule),
    saved: (message: string) => {
      void notices.show(message);
      dialog.close(true);
    },
  });
}
