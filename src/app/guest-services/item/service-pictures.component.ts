/*
 * Shows the controls for a service's icon, picture and video inside a form that the parent passes
 * in. The template binds the controls of that form directly, so each choice lands in the parent's
 * form and nothing has to be handed back. The form's value is also read as a signal, and its icon
 * mode decides whether the upload field or the row of predefined icons appears.
 */
import { Component, computed, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatRadioModule } from '@angular/material/radio';

import { environment } from '../../../environments/environment';
import { controlValue } from '../../shared/fields/field';
import { MediaFieldsComponent } from '../../shared/files/media-fields.component';
import { PictureFieldComponent } from '../../shared/files/picture-field.component';
import { predefinedIcons } from '../service-codes.model';
import type { ServiceItemForm } from './service-item-form';

/** The fields for the icon of a service, and for its picture or video. */
@Component({
  selector: 'service-pictures',
  imports: [MatRadioModule, MediaFieldsComponent, PictureFieldComponent, ReactiveFormsModule],
  template: `
    @let field = form().controls;
    <mat-radio-group aria-label="Icon" [formControl]="field.iconMode">
      <b>Icon:</b>
      <mat-radio-button value="custom">Custom</mat-radio-button>
      <mat-radio-button value="predefined">Predefined</mat-radio-button>
    </mat-radio-group>
    @if (isCustom()) {
      <app-picture-field autoUpload plain removable label="Add Icon" [control]="field.iconCustom" />
    } @else {
      <mat-radio-group aria-label="Predefined icon" [formControl]="field.iconSelect">
        @for (picture of predefined; track picture.fileName) {
          <mat-radio-button [value]="picture.fileName"
            ><img [alt]="picture.title" [src]="fileStore + picture.fileName"
          /></mat-radio-button>
        }
      </mat-radio-group>
    }
    <app-media-fields [media]="field.media" [video]="field.serviceVideoLink">
      <app-picture-field autoUpload plain removable [control]="field.serviceMainImage" />
    </app-media-fields>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.5rem;
    }
    mat-radio-group {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.25rem 0.75rem;
    }
    img {
      display: block;
      width: 2rem;
      height: 2rem;
      border-radius: 0.375rem;
    }
  `,
})
export class ServicePicturesComponent {
  /**
   * Joined to the file name without a separator, so the value itself has to end with whatever must
   * stand between the two.
   */
  protected readonly fileStore = environment.fileStorageUrl;
  protected readonly predefined = predefinedIcons;

  readonly form = input.required<ServiceItemForm>();

  /**
   * Takes the input signal itself, not its value: a required input can't be read yet while the
   * fields are initialised.
   */
  readonly #entered = controlValue(this.form);
  /**
   * Switching the mode clears neither `iconCustom` nor `iconSelect` here, so both can hold a value
   * at once.
   */
  protected readonly isCustom = computed(() => this.#entered().iconMode === 'custom');
}
