/*
 * Shows a field for each report parameter of a known type and writes every change into that
 * parameter's `selectedvalue`. The given list is the source, and #show derives the fields and the
 * form array from it. When a parameter with a child gets a new value, askForChild requests the
 * fitting child, #place exchanges it in the list, and #show runs again. The report group has a
 * control of its own beside the list.
 */
import {
  Component,
  DestroyRef,
  inject,
  input,
  type OnChanges,
  output,
  signal,
  type SimpleChanges,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormArray, type FormControl, Validators } from '@angular/forms';
import { DateTime } from 'luxon';

import { NoticeService } from '../../core/notices/notice.service';
import { pickedDay } from '../../shared/dates/days';
import { wholeNumber } from '../../shared/fields/whole-number';
import { optional, preset, required } from '../../shared/forms/controls';
import { asText } from '../../shared/forms/draft';
import { formParts } from '../../shared/forms/form-parts';
import { holdForm } from '../../shared/forms/mistakes';
import { hasValue, ParameterType, type ReportParameter } from '../report.model';
import { ReportsService } from '../reports.service';
import { ReportGroupsComponent } from './report-groups.component';

interface ParameterField {
  parameter: ReportParameter;
  control: FormControl<unknown>;
  /** The dependent parameter is shown only if its parent has this value. */
  askedWith: string;
}

const typesWithField: number[] = Object.values(ParameterType);
/** An id that matches no group, but makes the required field valid. */
const noGroup = -1;

/** The parameters and the group of a report, as a part of a form. It changes the given list directly. */
@Component({
  selector: 'app-report-params',
  imports: [formParts, ReportGroupsComponent],
  templateUrl: './report-params.component.html',
  styles: ':host { display: block; }',
})
export class ReportParamsComponent implements OnChanges {
  readonly #destroy = inject(DestroyRef);
  readonly #notices = inject(NoticeService);
  readonly #reports = inject(ReportsService);
  readonly #controls = new FormArray<FormControl<unknown>>([]);

  readonly params = input.required<ReportParameter[]>();
  readonly selectedreportgroupId = input<number | null>();
  readonly reportgroupChanged = output<number>();

  protected readonly types = ParameterType;
  protected readonly fields = signal<ParameterField[]>([]);
  protected readonly group = preset(noGroup, Validators.required);
  protected readonly groups = this.#reports.reportGroups;

  constructor() {
    holdForm(this.#controls);
  }

  /** Not an effect, because the fields must exist before the host checks whether its form is valid. */
  ngOnChanges({ params, selectedreportgroupId }: SimpleChanges): void {
    // A missing id becomes -1, while an id of 0 is kept.
    if (selectedreportgroupId) this.group.setValue(this.selectedreportgroupId() ?? noGroup);
    // This runs only when the parent passes another array. Changes within the same array don't get
    // here, so #place calls #show itself.
    if (params) this.#show();
  }

  protected askForChild(field: ParameterField): void {
    const { parameter, askedWith } = field;
    const value = asText(field.control.value);
    // A value that was already answered isn't asked again. `askedWith` changes only after a
    // success, so the same value can be retried after a failure.
    if (!parameter.childParameterId || value === askedWith) return;
    const selectedparameters = this.params().filter(hasValue);
    this.#reports
      .dependentParameter({ reportparameterId: parameter.childParameterId, selectedparameters })
      .pipe(takeUntilDestroyed(this.#destroy))
      .subscribe({
        next: (child) => {
          field.askedWith = value;
          this.#place(child, parameter);
        },
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  /** Adds or removes a dependent parameter. Parameters that depend on the former one are removed too. */
  #place(child: ReportParameter | undefined, parent: ReportParameter): void {
    const list = this.params();
    // Follows the chain of children: if 1 leads to 2 and 2 leads to 3, a change of 1 removes 2,
    // then 3. It ends at a parameter without a child or at an id that isn't in the list.
    for (let id = parent.childParameterId; id;) {
      const place = list.findIndex(({ reportparameterId }) => reportparameterId === id);
      id = place < 0 ? null : list.splice(place, 1)[0]!.childParameterId;
    }
    if (child) list.splice(list.indexOf(parent) + 1, 0, child);
    this.#show();
  }

  #show(): void {
    const fields = this.params()
      .filter(({ parametertypeId }) => typesWithField.includes(Number(parametertypeId)))
      .map((parameter) => this.fields().find((field) => field.parameter === parameter) ?? fieldOf(parameter));
    // Cleared silently, so that listeners don't see a form without fields in between.
    this.#controls.clear({ emitEvent: false });
    this.#controls.push(fields.map(({ control }) => control));
    this.fields.set(fields);
  }
}

function fieldOf(parameter: ReportParameter): ParameterField {
  const { selectedvalue = null, most, mayBeEmpty } = parameter;
  const isStoredDay = parameter.parametertypeId === ParameterType.date && !DateTime.isDateTime(selectedvalue);
  // With `most` at 12, whole numbers from 1 to 12 are valid. Without it, only the check for an
  // empty field can apply.
  const control = (mayBeEmpty ? optional : required)<unknown>(
    ...(most ? [Validators.min(1), Validators.max(most), wholeNumber] : []),
  );
  control.setValue(isStoredDay ? pickedDay(selectedvalue as string | null) : selectedvalue);
  // Subscribed after the first value is set, so a converted day isn't written back until the field
  // changes.
  control.valueChanges.subscribe((value) => (parameter.selectedvalue = value));
  return { parameter, control, askedWith: asText(control.value) };
}
