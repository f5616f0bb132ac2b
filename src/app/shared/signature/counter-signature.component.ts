/*
 * Keeps a drawing and a printed name together as one counter-signature record. A new
 * `signatureData` fills the name field and the pad. From then on typing changes the record
 * directly, while strokes stay in the pad until `getSig` collects them. The typed name can also
 * serve as the drawing, and then each change of the name redraws the pad.
 */
import {
  booleanAttribute,
  Component,
  effect,
  ElementRef,
  input,
  linkedSignal,
  output,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Validators } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { TextFieldComponent } from '../fields/text-field.component';
import { optional } from '../forms/controls';
import type { CounterSignatureRecord } from './counter-signature.model';
import { SignaturePadComponent } from './signature-pad.component';

/**
 * The form for a counter-signature: a drawing and a printed name. The name is written to the record at once, the drawing by
 * `getSig`.
 */
@Component({
  selector: 'app-signature',
  imports: [MatButton, SignaturePadComponent, TextFieldComponent],
  template: `
    <app-signature-pad [strokes]="signatureData().counterSignatureData" (drawn)="changed.emit()" />
    <div>
      <small>Add Counter Signature Here</small>
      <button matButton type="button" (click)="signTyped()">Sign with my typed name</button>
      <button matButton class="clear" type="button" (click)="pad().clear()">Clear</button>
    </div>
    <app-text-field label="Counter Sign Printed Name" [control]="counterSignaturePrint" />
  `,
  styles: `
    :host {
      display: grid;
      max-width: 600px;
    }
    div {
      display: flex;
      align-items: center;
      margin-bottom: 0.5rem;
      color: var(--mat-sys-on-surface-variant);
    }
    small {
      flex: 1;
    }
    .clear {
      --mat-button-text-label-text-color: var(--mat-sys-error);
    }
  `,
})
export class CounterSignatureComponent<T extends CounterSignatureRecord = CounterSignatureRecord> {
  readonly signatureData = input({} as T);
  readonly requirePrintedName = input(false, { transform: booleanAttribute });
  /** Emits when the user has drawn, cleared or typed. */
  readonly changed = output();

  readonly counterSignaturePrint = optional();
  protected readonly pad = viewChild.required(SignaturePadComponent);
  private readonly nameField = viewChild.required(TextFieldComponent, { read: ElementRef });
  /**
   * Follows `signatureData`, but can be replaced locally. A new input value discards the copy that
   * `getSig` has made.
   */
  readonly #record = linkedSignal(this.signatureData);

  constructor() {
    const name = this.counterSignaturePrint;
    // Runs again when the record or `requirePrintedName` changes. The validator is set first,
    // because `setValue` is what checks the field again. `emitEvent: false` keeps a loaded name
    // from counting as typed, which would emit `changed` and could redraw the pad.
    effect(() => {
      const printed = this.signatureData().counterSignaturePrint ?? null;
      name.setValidators(this.requirePrintedName() ? Validators.required : null);
      untracked(() => name.setValue(printed, { emitEvent: false }));
    });
    // The record is written first, so listeners to `changed` find the new name in it. After
    // `signTyped`, `retype` emits `drawn`, which is passed on as `changed`, so one key can emit
    // twice.
    name.valueChanges.pipe(takeUntilDestroyed()).subscribe((printed) => {
      this.#record().counterSignaturePrint = printed;
      this.pad().retype(printed ?? '');
      this.changed.emit();
    });
  }

  /**
   * A name of spaces counts as empty. `signAs` is called even then, because it makes the pad
   * follow the name typed later, and the focus moves to the field for that.
   */
  protected signTyped(): void {
    const name = this.counterSignaturePrint.value?.trim() ?? '';
    this.pad().signAs(name);
    if (!name) (this.nameField().nativeElement as HTMLElement).querySelector('input')!.focus();
  }

  /** Check this before you use `getSig`: an empty pad gives a picture too. */
  isEmpty(): boolean {
    return this.pad().isEmpty();
  }

  /**
   * Puts the drawing into a new object, so the one passed in as `signatureData` doesn't receive
   * it. Names typed afterwards go into this new object too, until another `signatureData` arrives.
   */
  getSig(): T & CounterSignatureRecord {
    const drawing = { counterSignature: this.pad().toDataURL(), counterSignatureData: this.pad().toData() };
    this.#record.update((record) => ({ ...record, ...drawing }));
    return this.#record();
  }
}
