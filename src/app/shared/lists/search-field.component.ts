import { Component, type ElementRef, input, model, output, viewChild } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** A virtual list needs up to three frames to measure and to draw its rows. */
const framesToDraw = 3;

const listBeside = (element: Element | null): Element | null =>
  element && (element.querySelector('app-list-state') ?? listBeside(element.parentElement));

/** The search field in a page's header. Enter and the down arrow move the focus to the first row that was found. */
@Component({
  selector: 'app-search-field',
  imports: [MatIcon],
  template: `
    <mat-icon class="glass" svgIcon="search" aria-hidden="true" />
    <input
      #field
      type="text"
      autocomplete="off"
      [placeholder]="name()"
      [attr.aria-label]="name()"
      [value]="text()"
      (input)="text.set(field.value)"
      (mousedown)="takeWhole($event, field)"
      (keydown.enter)="toFirstRow($event)"
      (keydown.arrowdown)="toFirstRow($event)"
    />
    @if (text()) {
      <button type="button" aria-label="Clear" (click)="clear(field)"><mat-icon svgIcon="cancel" /></button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      box-sizing: border-box;
      height: 2.5rem;
      padding: 0 0.5rem 0 0.75rem;
      border: 1px solid var(--mat-sys-outline);
      border-radius: 1.25rem;
      background: var(--mat-sys-surface);
      color: var(--mat-sys-on-surface-variant);

      &:focus-within {
        border-color: var(--mat-sys-primary);
        outline: 1px solid var(--mat-sys-primary);
      }
    }
    mat-icon {
      flex: none;
      width: 1.25rem;
      height: 1.25rem;
    }
    input {
      flex: 1;
      min-width: 0;
      border: 0;
      outline: 0;
      background: none;
      color: var(--mat-sys-on-surface);
      font: inherit;
      text-overflow: ellipsis;

      &::placeholder {
        color: var(--mat-sys-on-surface-variant);
        opacity: 1;
      }
    }
    @media (width <= 30em) {
      .glass {
        display: none;
      }
    }
    button {
      display: flex;
      padding: 0.25rem;
      border: 0;
      border-radius: 50%;
      background: none;
      color: inherit;
      cursor: pointer;
    }
  `,
})
export class SearchFieldComponent {
  /** The field's name for screen readers. It is also the placeholder. */
  readonly name = input.required<string>();
  readonly text = model('');
  /** Whether the list still shows the result of an earlier text. */
  readonly waiting = input(false);
  readonly cleared = output();
  /** The user has pressed Enter or the down arrow. A debounced search should start at once. */
  readonly entered = output();
  readonly box = viewChild.required<ElementRef<HTMLInputElement>>('field');

  toFirstRow(event?: Event): void {
    event?.preventDefault();
    this.entered.emit();
    const field = this.box().nativeElement;
    const typed = field.value;
    let calmFrames = 0;
    const look = () => {
      // If the user has typed more or has moved the focus, it stays where it is.
      if (field.ownerDocument.activeElement !== field || field.value !== typed) return;
      const list = listBeside(field);
      calmFrames = this.waiting() || list?.ariaBusy === 'true' ? 0 : calmFrames + 1;
      if (calmFrames < framesToDraw) requestAnimationFrame(look);
      else list?.querySelector<HTMLElement>('.opens')?.focus();
    };
    requestAnimationFrame(look);
  }

  /** The first click selects the old search text, so that typing replaces it. A second click sets the caret. */
  protected takeWhole(event: MouseEvent, field: HTMLInputElement): void {
    if (!field.value || field.ownerDocument.activeElement === field) return;
    event.preventDefault();
    field.focus();
    field.select();
  }

  clear(field: HTMLInputElement): void {
    this.text.set('');
    this.cleared.emit();
    field.focus();
  }
}
