import { Component, inject, input, output, viewChild } from '@angular/core';
import { FormGroup, FormGroupDirective, Validators } from '@angular/forms';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { LoginService } from '../../../core/session/login.service';
import { GuestMessageService } from '../../../guest-messages/guest-message.service';
import { injectMessageDialogs } from '../../../guest-messages/message-dialogs';
import type { BackgroundCheckDraft } from '../../../records/record-operations.service';
import { required } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { filledIn } from '../../../shared/forms/sent-values';

/** Enters an applicant for a background check. The application starts from the preview of the invitation. */
@Component({
  selector: 'app-new-application',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <h3>New Background Check Application</h3>
      <div class="field-row">
        <app-text-field label="First Name" [control]="form.controls.firstName" />
        <app-text-field label="Last Name" [control]="form.controls.lastName" />
        <app-text-field class="wide" type="email" label="Email" [control]="form.controls.email" />
      </div>
      <app-save-bar label="Submit" [editor]="editor" />
    </form>
  `,
  styles: `
    h3 {
      margin: 0;
      font: var(--mat-sys-title-small);
    }
    app-save-bar {
      padding: 0;
      border: 0;
    }
  `,
})
export class NewApplicationComponent {
  readonly #dialogs = injectMessageDialogs();
  readonly #login = inject(LoginService);
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);

  readonly stayId = input.required<number>();
  /** The group of the stay's applications. Null if there are none, undefined until they are loaded. */
  readonly groupId = input.required<number | null | undefined>();
  /** Emits when the preview was closed, whether the invitation was sent or not. */
  readonly previewed = output();

  private readonly shownForm = viewChild.required(FormGroupDirective);
  readonly form = new FormGroup({ firstName: required(), lastName: required(), email: required(Validators.email) });
  readonly editor = new Editor({
    form: this.form,
    prepare: (applicant) => this.previewBackgroundMessage(filledIn(applicant)),
    saved: () => {
      this.shownForm().resetForm();
      this.previewed.emit();
    },
  });

  async previewBackgroundMessage(
    applicant: Pick<BackgroundCheckDraft, 'firstName' | 'lastName' | 'email'>,
  ): Promise<boolean> {
    const [customerguestinstanceId, backgroundcheckgroupId] = [this.stayId(), this.groupId()];
    if (backgroundcheckgroupId === undefined) throw new Error("The applications of this stay haven't been loaded yet");
    const { customerId } = this.#login.user;
    const target = { customerGuestInstanceId: customerguestinstanceId, backgroundMessage: true, customerId };
    const reply = await firstValueFrom(this.#messages.previewMessage({}, target), { defaultValue: undefined });
    if (!reply?.result?.customerMessageId) {
      void this.#notices.show('Message preview unavailable');
      return false;
    }
    const backgroundCheckPayload = { customerguestinstanceId, backgroundcheckgroupId, deferred: false, ...applicant };
    await this.#dialogs.preview({ ...reply.result, backgroundCheckPayload, isBackgroundCheck: true });
    return true;
  }
}
