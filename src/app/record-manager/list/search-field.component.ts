import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';

/** A search text with a button that empties it. */
@Component({
  selector: 'app-search-field',
  imports: [MatFormFieldModule, MatIcon, MatIconButton, MatInput, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <mat-form-field>
      <input matInput type="text" autocomplete="off" [placeholder]="name()" [attr.aria-label]="name()" [formControl]="control()" />
      @if (control().value) {
        <button matIconButton matSuffix type="button" aria-label="Clear" (click)="clear()">
          <mat-icon svgIcon="cancel" />
        </button>
      }
    </mat-form-field>
  `,
  styles: `
    :host {
      display: block;
    }
    mat-form-field {
      width: 100%;

      --mat-form-field-container-text-size: 0.875rem;
      --mat-form-field-container-text-tracking: 0;
    }
  `,
})
export class SearchFieldComponent {
  readonly control = input.required<FormControl<string>>();
  readonly name = input.required<string>();
  readonly cleared = output();

  clear(): void {
    this.control().setValue('');
    this.cleared.emit();
  }
}
