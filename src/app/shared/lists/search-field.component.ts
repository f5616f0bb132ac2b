import { ChangeDetectionStrategy, Component, input, model, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** The search field of a page's header, with a button that empties it. */
@Component({
  selector: 'app-search-field',
  imports: [MatIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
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
    @media (width <= 480px) {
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
  /** What is searched; stands in the field while it is empty. */
  readonly name = input.required<string>();
  readonly text = model('');
  readonly cleared = output();

  clear(field: HTMLInputElement): void {
    this.text.set('');
    this.cleared.emit();
    field.focus();
  }
}
