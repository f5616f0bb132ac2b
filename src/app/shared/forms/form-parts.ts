import { ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { RouterLink } from '@angular/router';

import { DialogComponent } from '../dialogs/dialog.component';
import { FileSelectUploadComponent } from '../files/file-select-upload.component';
import { PictureFieldComponent } from '../files/picture-field.component';
import { LoadFailureComponent } from '../lists/load-failure.component';
import { buttonParts } from '../page/button-parts';
import { PageComponent } from '../page/page.component';
import { RichTextComponent } from '../rich-text/rich-text.component';
import { CheckBoxDirective } from './check-box.directive';
import { ClashComponent } from './clash.component';
import { ColorFieldComponent } from './color-field.component';
import { DateFieldComponent } from './date-field.component';
import { DateRangeFieldComponent } from './date-range-field.component';
import { FieldHintPipe } from './field-hint.pipe';
import { FieldsToComeComponent } from './fields-to-come.component';
import { FinishedChoiceDirective } from './finished-choice.directive';
import { FinishedDirective } from './finished.directive';
import { FormComponent } from './form.component';
import { OwnSaveComponent } from './own-save.component';
import { SaveBarComponent } from './save-bar.component';
import { SelectFieldComponent } from './select-field.component';
import { TextFieldComponent } from './text-field.component';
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
