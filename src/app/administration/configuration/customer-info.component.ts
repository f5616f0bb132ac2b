/*
 * Edits the customer code and, once a new one has been saved, shows a warning with a ready-made
 * message and a mail link. The editor loads the code into the form and sends it only if it differs
 * from the stored one. The saved code then goes into a signal from which the warning, the message
 * and the mail link follow. That signal starts undefined, so the warning stays hidden until a save
 * succeeds in this instance.
 */
import { afterRenderEffect, Component, computed, ElementRef, inject, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map, of } from 'rxjs';

import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { AdminConfigService } from './admin-config.service';

/** The code with which employees sign in to the anonymous app. After a change, a message can inform them. */
@Component({
  selector: 'app-customer-info',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <div class="field-row"><app-text-field label="Code" [control]="form.controls.customerCode" /></div>
      @if (savedCode() !== undefined) {
        <div class="warning" role="alert">
          Please be sure to inform your employees of this change, as their access to the anonymous app has been reset!
          An example message can be found below along with a shortcut email link using your company's Group Email, if
          available.
          <blockquote>{{ message() }}</blockquote>
          <a target="_blank" rel="noopener" [href]="mailTo()">Open Message with default email client</a>
        </div>
      }
      <app-save-bar label="Submit" [editor]="editor" />
    </form>
  `,
  styles: `
    :host {
      display: block;
    }
    .warning {
      padding: 0.75rem 1rem;
      border: 1px solid var(--warning);
      border-radius: 0.5rem;
      background: color-mix(in srgb, var(--warning) 8%, transparent);
    }
    blockquote {
      margin: 0.75rem 0;
      padding-inline-start: 0.75rem;
      border-inline-start: 3px solid var(--warning);
      overflow-wrap: anywhere;
    }
  `,
})
export class CustomerInfoComponent {
  readonly #config = inject(AdminConfigService);

  /** The code that was saved since the page was opened. */
  readonly savedCode = signal<string | undefined>(undefined);
  readonly form = new FormGroup({ customerCode: preset('') });
  readonly editor = new Editor({
    form: this.form,
    // The service answers with a list, of which the first entry counts. An empty list gives an
    // empty code, so the form still gets a value.
    load: () => this.#config.getCustomerCode().pipe(map(([first]) => first ?? { customerCode: '' })),
    // An unchanged code yields false without a request, so access isn't reset for nothing.
    // Otherwise the response is replaced by the code itself, which the saved callback needs.
    save: ({ customerCode }, stored) =>
      customerCode === stored?.customerCode
        ? of(false as const)
        : this.#config.saveCustomerCode(customerCode).pipe(map(() => customerCode)),
    saved: (code: string) => this.savedCode.set(code),
  });

  /**
   * Before a save this text would end in "undefined". The template reads it only inside the block
   * that checks savedCode.
   */
  readonly message = computed(
    () =>
      'Hello everyone, for security reasons access to the anonymous app has been reset. No data has been lost. ' +
      `Please sign in again using our new code: ${this.savedCode()}`,
  );
  readonly mailTo = computed(() => {
    // A missing setting gives an empty recipient, so the link starts with "mailto:?subject=".
    // Encoding turns each @ into %40, which is put back for the address part.
    const to = encodeURIComponent(String(this.#config.getConfigOption('SETTINGS.GROUPEMAIL') ?? '')).replace(
      /%40/g,
      '@',
    );
    // Subject and body are encoded one by one, so that a & or # in the code can't cut the message
    // short.
    return `mailto:${to}?subject=${encodeURIComponent('Anonymous App Code Updated')}&body=${encodeURIComponent(this.message())}`;
  });

  constructor() {
    // The effect below runs again when savedCode changes, so a second save with another code
    // scrolls again.
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Scrolls to the warning, which appears at the end of a long page.
    afterRenderEffect(() => this.savedCode() !== undefined && host.scrollIntoView({ block: 'center' }));
  }
}
