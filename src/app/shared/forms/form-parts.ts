import { ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { RouterLink } from '@angular/router';

import { DialogComponent } from '../dialogs/dialog.component';
import { CheckBoxDirective } from '../fields/check-box.directive';
import { ColorFieldComponent } from '../fields/color-field.component';
import { DateFieldComponent } from '../fields/date-field.component';
import { DateRangeFieldComponent } from '../fields/date-range-field.component';
import { FieldHintPipe } from '../fields/field-hint.pipe';
import { FinishedChoiceDirective } from '../fields/finished-choice.directive';
import { FinishedDirective } from '../fields/finished.directive';
import { SelectFieldComponent } from '../fields/select-field.component';
import { TextFieldComponent } from '../fields/text-field.component';
import { FileSelectUploadComponent } from '../files/file-select-upload.component';
import { PictureFieldComponent } from '../files/picture-field.component';
import { LoadFailureComponent } from '../lists/load-failure.component';
import { buttonParts } from '../page/button-parts';
import { PageComponent } from '../page/page.component';
import { RichTextComponent } from '../rich-text/rich-text.component';
import { ClashComponent } from './clash.component';
import { FieldsToComeComponent } from './fields-to-come.component';
import { FormComponent } from './form.component';
import { OwnSaveComponent } from './own-save.component';
import { SaveBarComponent } from './save-bar.component';
import { UnsavedEntryComponent } from './unsaved-entry.component';

/** The components and directives for the template of a form, with its page or dialog: `imports: [formParts]`. */
export const formParts = [
  buttonParts,
  CheckBoxDirective,
  ClashComponent,
  ColorFieldComponent,
  DateFieldComponent,
  DateRangeFieldComponent,
  DialogComponent,
  FieldHintPipe,
  FieldsToComeComponent,
  FileSelectUploadComponent,
  FinishedChoiceDirective,
  FinishedDirective,
  FormComponent,
  LoadFailureComponent,
  MatCheckbox,
  MatSlideToggle,
  OwnSaveComponent,
  PageComponent,
  PictureFieldComponent,
  ReactiveFormsModule,
  RichTextComponent,
  RouterLink,
  SaveBarComponent,
  SelectFieldComponent,
  TextFieldComponent,
  UnsavedEntryComponent,
] as const;
