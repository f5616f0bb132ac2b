/*
 * Offers the rate codes of the service's `rateCodesNew` list and adds the chosen one through an
 * `Editor`. The form holds nothing but the id of the choice, and the notice that `saved` receives
 * is shown to the user.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { RoomTypesService } from '../../rooms/room-types.service';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';

/** Adds a rate code to the excluded ones. */
@Component({
  selector: 'rate-code-form',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <app-select-field
        label="Rate Code"
        optionValue="rateCodeId"
        optionText="rateCode"
        [control]="form.controls.rateCodeId"
        [options]="rooms.lists.rateCodesNew"
      />
      <button matButton="filled" [disabled]="editor.invalid()">Submit</button>
    </form>
  `,
  styleUrl: './row.scss',
  styles: ':host { display: block; max-width: 26rem; }',
})
export class RateCodeFormComponent {
  readonly #notices = inject(NoticeService);
  protected readonly rooms = inject(RoomTypesService);

  protected readonly form = new FormGroup({ rateCodeId: required<number>() });
  protected readonly editor = new Editor({
    form: this.form,
    // The select writes the option's `rateCodeId` into the form, and the service takes it as
    // `rateId`. The `!` relies on the control being required: the button is disabled while the
    // editor is invalid.
    save: ({ rateCodeId }) => this.rooms.addRateCodes({ rateId: rateCodeId! }),
    next: () => ({}),
    saved: (notice) => void this.#notices.show(notice),
  });
}
