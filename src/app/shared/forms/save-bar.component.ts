import { afterRenderEffect, Component, DOCUMENT, inject, Injector, input, type OnInit, signal } from '@angular/core';
import { RouterLink } from '@angular/router';

import { DIALOG_PLACE } from '../dialogs/dialog';
import { buttonParts } from '../page/button-parts';
import { ClashComponent } from './clash.component';
import type { AnyEditor } from './editor';
import { captionOf, leadTo, mistakesIn } from './mistakes';

const namedAtMost = 3;

/**
 * The bar with the "Save" button and the state of a form. It is always visible. Put it at the end of the form, or in a dialog
 * directly into `app-dialog`, where it is the footer and adds "Cancel". Its content is shown before the buttons, or between
 * "Cancel" and "Save" with the attribute `alsoSaves`.
 */
@Component({
  selector: 'app-save-bar',
  imports: [buttonParts, ClashComponent, RouterLink],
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
  /** In a dialog: the caption of the button that closes the dialog without saving. */
  readonly close = input('Cancel');
  /** On a page: the address that "Cancel" opens. Without it, there is no "Cancel". */
  readonly cancel = input<string>();

  /** The captions of the invalid fields. */
  protected readonly mistakes = signal('');
  /** The last `focusout` event. The form itself emits an event only when its first field is left. */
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

  /** Not in the constructor, because the input `editor` isn't set there and the user may already press Escape. */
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

  /** The invalid fields. Until the user tries to save, only those that they have changed and left. */
  #mistakes(): HTMLElement[] {
    if (!this.editor().invalid()) return [];
    const tried = this.editor().tried();
    return mistakesIn(this.#form).filter((field) => tried || field.matches('.ng-dirty.ng-touched'));
  }
}
