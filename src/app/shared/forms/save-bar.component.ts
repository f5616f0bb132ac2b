import { afterRenderEffect, Component, DOCUMENT, inject, Injector, input, type OnInit, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { DIALOG_PLACE } from '../dialogs/dialog';
import { ClashComponent } from './clash.component';
import type { AnyEditor } from './editor';
import { captionOf, leadTo, mistakesIn } from './mistakes';

const namedAtMost = 3;

/**
 * What saves a form, always in reach: the last thing in the form of a page or panel, or directly in `app-dialog`, where
 * it is the foot and brings "Cancel". Its own content stands before the buttons; marked `alsoSaves`, between the two.
 */
@Component({
  selector: 'app-save-bar',
  imports: [ClashComponent, RouterLink, MatButton, MatIcon],
  host: {
    '[class.unsaved-input]': 'editor().maySave() && editor().changed()',
    '[class.in-dialog]': 'dialog',
    '(document:focusout)': 'left.set($event)',
  },
  templateUrl: './save-bar.component.html',
  styleUrl: './save-bar.component.scss',
})
export class SaveBarComponent implements OnInit {
  readonly #document = inject(DOCUMENT);
  readonly #injector = inject(Injector);
  protected readonly dialog = inject(DIALOG_PLACE, { optional: true });

  readonly editor = input.required<AnyEditor>();
  readonly label = input('Save');
  /** In a dialog: the caption of the button that closes it. */
  readonly close = input('Cancel');
  /** On a page: where "Cancel" leads. */
  readonly cancel = input<string>();

  /** The captions of the fields that are wrong. */
  protected readonly mistakes = signal('');
  /** A form tells only of the first field that is left. */
  protected readonly left = signal<Event | undefined>(undefined);

  constructor() {
    afterRenderEffect(() => {
      this.left();
      this.editor().events();
      const names = [...new Set(this.#mistakes().map(captionOf))].filter(Boolean);
      const more = names.length > namedAtMost ? ` and ${names.length - namedAtMost} more` : '';
      this.mistakes.set(names.slice(0, namedAtMost).join(', ') + more);
    });
  }

  /** Not earlier: Escape may come before the editor has. */
  ngOnInit(): void {
    if (!this.dialog) return;
    this.dialog.isChanged = () => this.editor().changed();
    this.dialog.isSent = () => this.editor().isSent();
  }

  protected showMistake(): void {
    leadTo(() => this.#mistakes()[0] ?? mistakesIn(this.#form)[0], this.#injector);
  }

  get #form(): HTMLElement | null {
    return this.#document.getElementById(this.editor().id);
  }

  /** Until saving is tried, only what was typed and left. */
  #mistakes(): HTMLElement[] {
    if (!this.editor().invalid()) return [];
    const tried = this.editor().tried();
    return mistakesIn(this.#form).filter((field) => tried || field.matches('.ng-dirty.ng-touched'));
  }
}
