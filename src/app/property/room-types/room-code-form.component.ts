/*
 * Serves as one row in the codes of a room type, either showing an existing code with a button to
 * delete it or offering a form for a new one. The `code` input decides between the two. Both ways
 * lead through `RoomTypesService` and end in a notice.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { RoomTypesService } from '../../rooms/room-types.service';
import type { RoomTypeCode } from '../../rooms/room.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';

/** A code of a room type. Without `code`, it is the row that adds a new one. */
@Component({
  selector: 'room-code-form',
  imports: [formParts],
  template: `
    @if (code(); as code) {
      <div class="row">
        <span class="text">{{ code.roomTypeCode || '--' }}</span>
        <button matButton class="warn" type="button" (click)="remove(code)">Delete</button>
      </div>
    } @else {
      <form [formGroup]="form" [appForm]="editor">
        <app-text-field label="New Code" [control]="form.controls.code" />
        <button matButton="tonal" [disabled]="editor.invalid()">Submit</button>
      </form>
    }
  `,
  styleUrl: './row.scss',
})
export class RoomCodeFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #rooms = inject(RoomTypesService);

  readonly roomTypeId = input.required<number>();
  /**
   * Left out, it is `undefined`, and the template draws the form instead of the row.
   */
  readonly code = input<RoomTypeCode>();

  protected readonly form = new FormGroup({ code: required() });
  protected readonly editor = new Editor({
    form: this.form,
    // Spaces around the code are removed, so " DBL " is sent as "DBL". The room type is read at
    // the moment of saving, when the required input has its value.
    save: ({ code }) => this.#rooms.addRoomCode({ code: code!.trim(), type: this.roomTypeId() }),
    next: () => ({}),
    saved: (notice) => void this.#notices.show(notice),
  });

  /**
   * Takes the code from the template, where it is known to exist, rather than from the optional
   * input.
   */
  protected async remove({ roomTypeCodeId: codeId, roomTypeCode }: RoomTypeCode): Promise<void> {
    // Without a confirmation, no request is sent.
    if (!(await this.#dialogs.confirm({ message: `Delete the code "${roomTypeCode}"?` }))) return;
    this.#rooms.deleteRoomCode({ codeId }).subscribe(this.#notices.outcome());
  }
}
