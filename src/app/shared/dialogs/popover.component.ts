import { booleanAttribute, Component, ElementRef, inject, input } from '@angular/core';

import { DIALOG_PLACE } from './dialog';

/** The frame of a popover. The arrow keys move between buttons and links that are its direct children, as in a menu. */
@Component({
  selector: 'app-popover',
  host: { '(keydown.arrowdown)': 'step($event, 1)', '(keydown.arrowup)': 'step($event, -1)' },
  template: `
    <h2 [id]="titleId" [hidden]="!showsHeading()">{{ heading() }}</h2>
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      box-sizing: border-box;
      max-width: calc(100vw - 1rem);
      max-height: calc(100dvh - 4.5rem);
      padding: 0.5rem;
      overflow: auto;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.75rem;
      background: var(--mat-sys-surface-container-lowest);
      box-shadow: var(--mat-sys-level2);
    }
    h2 {
      margin: 0.25rem 0.5rem 0.5rem;
      font: var(--mat-sys-title-small);
    }
  `,
})
export class PopoverComponent {
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly titleId = inject(DIALOG_PLACE).titleId;

  /** The name for screen readers. It is visible only with `showsHeading`. */
  readonly heading = input.required<string>();
  readonly showsHeading = input(false, { transform: booleanAttribute });

  protected step(press: Event, by: number): void {
    const buttons = [...this.#host.querySelectorAll<HTMLElement>(':scope > :is(button, a)')];
    const place = buttons.indexOf(press.target as HTMLElement);
    if (place < 0) return;
    press.preventDefault();
    buttons.at((place + by) % buttons.length)!.focus();
  }
}
