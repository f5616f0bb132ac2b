/*
 * Runs a GrapesJS editor inside a dialog, from its start to its teardown. The start waits for the
 * first render, because it needs the container element. The running editor is kept in a signal,
 * which enables the Save button, and saving closes the dialog with the design read from that
 * editor. The editor is stopped when the dialog is destroyed, even if it was still loading then.
 */
import { afterNextRender, Component, DestroyRef, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Editor } from 'grapesjs';

import { NoticeService } from '../../core/notices/notice.service';
import { DIALOG_PLACE, injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { designOf, type EmailDesign, startDesigner, stopDesigner } from './designer';

const placeholderDialog = lazyDialog(() => import('./placeholder.dialog'));

/**
 * The designer for the layout of an e-mail, in full screen. It gets MJML, and returns the new MJML and the HTML that was
 * created from it.
 */
@Component({
  selector: 'app-message-email-editor',
  imports: [DialogComponent, MatButton],
  template: `
    <app-dialog heading="Email Designer" size="full">
      <div #container></div>
      <button dialogActions matButton="filled" type="button" [disabled]="!designer()" (click)="save()">Save</button>
    </app-dialog>
  `,
  styleUrl: './message-email-editor.dialog.scss',
})
export class MessageEmailEditorComponent {
  readonly dialog = injectDialog<{ content?: string | null }, EmailDesign>();
  readonly #destroy = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);

  protected readonly container = viewChild.required<ElementRef<HTMLElement>>('container');
  protected readonly designer = signal<Editor | undefined>(undefined);

  constructor() {
    // The dialog counts as changed as soon as the editor has a step to undo. While the editor is
    // still loading, this gives false.
    inject(DIALOG_PLACE).isChanged = () => Boolean(this.designer()?.UndoManager.hasUndo());
    this.#destroy.onDestroy(() => stopDesigner(this.designer()));
    afterNextRender(() => void this.#start().catch((failure: unknown) => this.#notices.failed(failure)));
  }

  protected save(): void {
    this.dialog.close(designOf(this.designer()!));
  }

  async #start(): Promise<void> {
    const chooseToken = () => this.#dialogs.open(placeholderDialog);
    const designer = await startDesigner(this.container().nativeElement, this.dialog.data.content, chooseToken);
    // If the dialog was destroyed during the loading, the destroy callback has already run and
    // found no designer in the signal. The new editor must then be stopped here, because nothing
    // else holds it.
    if (this.#destroy.destroyed) stopDesigner(designer);
    else this.designer.set(designer);
  }
}
