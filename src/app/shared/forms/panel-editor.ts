import { inject } from '@angular/core';
import type { FormControl, FormGroup } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { EditPanelComponent } from '../lists/edit-panel.component';
import { Editor, type EditorOptions } from './editor';

interface PanelOptions<F extends FormGroup, T, P> extends Omit<EditorOptions<F, T, string, P>, 'saved'> {
  /** What the panel's heading follows. */
  name?: FormControl<string | null>;
  /** What the next new entry starts with. */
  kept?: () => object;
}

/**
 * The editor of a form in an `app-edit-panel`; as a rule of an `editedRow`. `save` gives the notice, if any; then an entry's
 * panel closes, and that for a new one starts over.
 */
export function panelEditor<F extends FormGroup, T, P>({ name, kept, ...options }: PanelOptions<F, T, P>) {
  const [notices, panel] = [inject(NoticeService), inject(EditPanelComponent)];
  const isNew = () => editor.stored() === undefined;
  name?.valueChanges.subscribe((typed) => isNew() || panel.typed.set(typed));

  const editor: Editor<F, T, string, P> = new Editor<F, T, string, P>({
    ...options,
    next: kept ?? (() => ({})),
    saved(notice) {
      if (notice) void notices.show(notice);
      if (!isNew()) panel.expanded.set(false);
    },
  });
  return editor;
}
