import { inject } from '@angular/core';
import type { FormControl, FormGroup } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { EditPanelComponent } from '../lists/edit-panel.component';
import { Editor, type EditorOptions, type MatchingControls } from './editor';

interface PanelOptions<F extends FormGroup, T, P> extends Omit<EditorOptions<F, T, string, P>, 'saved'> {
  /** For an existing entry: the control whose text is shown as the panel's heading while the user types. */
  name?: FormControl<string | null>;
  /** The initial values of the next new entry. */
  kept?: () => object;
}

/**
 * Creates the `Editor` of a form in an `app-edit-panel`, usually with `editedRow`. `save` returns the text of the notice, or an
 * empty text. After a save, the panel of an existing entry closes, and the panel for new entries is reset.
 */
export function panelEditor<F extends FormGroup, T, P>({
  name,
  kept,
  ...options
}: PanelOptions<F, T, P> & MatchingControls<F, T>) {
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
