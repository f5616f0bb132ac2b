import { ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { CheckBoxDirective } from './check-box.directive';
import { ClashComponent } from './clash.component';
import { DateFieldComponent } from './date-field.component';
import { FieldHintPipe } from './field-hint.pipe';
import { FinishedChoiceDirective } from './finished-choice.directive';
import { FinishedDirective } from './finished.directive';
import { FormComponent } from './form.component';
import { OwnSaveComponent } from './own-save.component';
import { SaveBarComponent } from './save-bar.component';
import { SelectFieldComponent } from './select-field.component';
import { TextFieldComponent } from './text-field.component';
import { UnsavedEntryComponent } from './unsaved-entry.component';

/** The components and directives for the template of a form: `imports: [formParts]`. */
export const formParts = [
  CheckBoxDirective,
  ClashComponent,
  DateFieldComponent,
  FieldHintPipe,
  FinishedChoiceDirective,
  FinishedDirective,
  FormComponent,
  MatCheckbox,
  MatSlideToggle,
  OwnSaveComponent,
  ReactiveFormsModule,
  SaveBarComponent,
  SelectFieldComponent,
  TextFieldComponent,
  UnsavedEntryComponent,
] as const;
