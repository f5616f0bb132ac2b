/*
 * Edits the definition of one label or creates a new one, with a shared Editor that gets its
 * loading, checking, saving and follow-up steps from here. The route's id becomes an internal id,
 * and the stored label is looked up by it in the service's list, so changes to that list show on
 * the page at once. Effects keep the locked fields and the validity of dependent fields in step
 * with this state. Sections such as the values save on their own and pass their results back to
 * the list, not to the form.
 */
import { Component, computed, effect, inject, input, linkedSignal, untracked, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { catchError, firstValueFrom, map, type Observable, of } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { isOn } from '../../core/stored-values.model';
import { LabelAdminService } from '../../labels/label-admin.service';
import { buildingLabel, checkAddress, labelRefusals, lockedFields } from '../../labels/label-rules.model';
import {
  canHoldBuildings,
  fitsModules,
  isList,
  keepsValues,
  type Label,
  type LabelListValue,
  LabelValueType,
  ModuleId,
} from '../../labels/label.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { injectLeaveIfMissing } from '../../shared/forms/leave-if-missing';
import { LabelViewFieldComponent } from '../label-view-field.component';
import { contactQuestion, suggestPlaceholder, typeQuestion, whatNamesIt, whatNeedsBuildings } from '../naming';
import { LabelValuesComponent } from '../values/label-values.component';
import { BuildingStructureComponent } from './building-structure.component';
import { FinancialSettingsComponent } from './financial-settings.component';
import { GroupTogglesComponent } from './group-toggles.component';
import { InfoFieldsComponent } from './info-fields.component';
import { formValues, labelForm, type LabelFormValues, sentDefinition } from './label-form';

const labelsPath = '/main/administration/labels';

/** The form of a label. If the address contains "new", it creates a label. */
@Component({
  selector: 'app-custom-label-editor',
  imports: [
    BuildingStructureComponent,
    FinancialSettingsComponent,
    formParts,
    GroupTogglesComponent,
    InfoFieldsComponent,
    LabelValuesComponent,
    LabelViewFieldComponent,
  ],
  templateUrl: './custom-label-editor.page.html',
  styleUrl: './editor.scss',
})
export class CustomLabelEditorComponent {
  readonly #dialogs = injectDialogs();
  readonly #leaveIfMissing = injectLeaveIfMissing('', labelsPath);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly service = inject(LabelAdminService);
  protected readonly type = LabelValueType;
  protected readonly isList = isList;
  protected readonly labelsPath = labelsPath;

  /**
   * Undefined while the template renders no value list, so #mayChange has to call it with a
   * question mark.
   */
  protected readonly valuesEditor = viewChild(LabelValuesComponent);
  /**
   * The text "42" becomes the id 42, and "new" becomes null.
   */
  readonly tagId = input.required<string>();
  /** With "buildings", the form is filled in for the label that holds the buildings. */
  readonly startsFor = input<string>();
  /** The id of the label. Null for a new one, and after the label was deleted. */
  readonly #id = linkedSignal(() => (this.tagId() === 'new' ? null : Number(this.tagId())));
  /** The stored label. It is updated when a part of the page saves its own changes. */
  readonly label = computed(() => this.service.customList.rows().find(({ tagId }) => tagId === this.#id()));
  /**
   * True for a system label if the user lacks the superAdmin right. An effect in the constructor
   * then disables the locked fields.
   */
  readonly systemBlocked = computed(() => isOn(this.label()?.systemTag) && !this.#login.may('superAdmin'));
  readonly systemFields = new LoadedList(() => this.service.getSystemFields());

  /**
   * Both arguments are functions, so the form can read the current list whenever it needs it. The
   * label itself is left out of the others by object identity, which works because label() comes
   * from the same rows.
   */
  readonly form = labelForm(
    () => this.service.customList.rows().filter((label) => label !== this.label()),
    () => this.label(),
  );
  readonly editor = new Editor({
    form: this.form,
    derived: ['zip'],
    values: formValues,
    captions: () => ({ color: 'Color', tagGroupId: 'Label Group', companyId: 'Company' }),
    load: () => this.#load(),
    problem: () => {
      // The raw value also contains disabled controls, so locked fields take part in this check.
      const values = this.form.getRawValue();
      return values.buildingstructure && !canHoldBuildings(values) ? labelRefusals.structure : '';
    },
    // Only a new label is asked about the buildings here. A stored one changes that role with its
    // own button, outside this form.
    prepare: (values, stored) => (stored ? this.#mayChange(values, stored) : this.#mayHoldBuildings(values)),
    save: (values, stored): Observable<Partial<Label>> => {
      const label = sentDefinition(values, stored);
      // After an edit, the sent label is passed on instead of the response, so #goOn can read its
      // active flag. After an addition, the response is passed on, because #goOn needs the new
      // tagId.
      return stored ? this.service.editLabel(label).pipe(map(() => label)) : this.service.addLabel(label);
    },
    saved: (label: Partial<Label>) => this.#goOn(label),
  });
  readonly values = this.editor.values;
  readonly canHoldBuildings = computed(() => canHoldBuildings(this.values()));
  readonly modules = computed(() => this.values().moduleId ?? []);
  readonly isForGuests = computed(() => this.modules().includes(ModuleId.stay));
  /**
   * The current type stays in the list even if it doesn't fit the chosen modules, so the field can
   * still show it. Without a module, the current type is the only one that can remain.
   */
  readonly valueTypeList = computed(() =>
    (this.service.meta.valueTypes ?? []).filter(
      ({ tagValueTypeId: type }) =>
        type === this.values().tagValueTypeId || (this.modules().length && fitsModules(type, this.modules())),
    ),
  );
  readonly heading = computed(() => this.label()?.tagName ?? (this.#id() === null ? 'New Label' : 'Label'));

  constructor() {
    this.service.getLabelMeta();
    this.service.getLabelGroups();
    this.service.getLabelViews();
    this.systemFields.load();
    // For a new label #load requests nothing, so the list that the building question and the other
    // labels come from is requested here. This also runs after a deletion, which sets the id to
    // null.
    effect(() => this.#id() === null && this.service.getCustomLabels());
    effect(() => {
      // The form is changed untracked, so signals read during the change can't make this effect
      // run again and overwrite what was typed.
      if (this.#id() === null && this.startsFor() === 'buildings') untracked(() => this.form.patchValue(buildingLabel));
    });
    effect(() => {
      const change = this.systemBlocked() ? 'disable' : 'enable';
      untracked(() => lockedFields.forEach((name) => this.form.controls[name][change]()));
    });
    // The validity of these fields also depends on other fields, so it is checked again when those change.
    const { tagName, placeholderident, addressIdent } = this.form.controls;
    // A computed passes on only a changed result, so typing in the address doesn't trigger the
    // effect below while the outcome of the check stays the same.
    const isIdentified = computed(() => checkAddress(this.values()));
    effect(() => {
      // The results of this read and the next one aren't used. They make the effect run again when
      // the address check or the label list changes.
      isIdentified();
      this.service.customList.rows();
      untracked(() => [tagName, placeholderident, addressIdent].forEach((field) => field.updateValueAndValidity()));
    });
  }

  named(): void {
    // The placeholder of a stored label isn't replaced when its name changes.
    if (!this.label()) suggestPlaceholder(this.form.controls.tagName.value, this.form.controls.placeholderident);
  }

  /** Adjusts the fields that depend on the chosen types of record. */
  setValueOption(): void {
    const { moduleId, isguestinstance, tagValueTypeId } = this.form.controls;
    // Choosing the stay module turns the flag on. Removing the module doesn't turn it off again.
    if (moduleId.value?.includes(ModuleId.stay)) isguestinstance.setValue(1);
    // The validator of the type reads moduleId, and Angular doesn't run it again when a sibling
    // control changes.
    tagValueTypeId.updateValueAndValidity();
    if (tagValueTypeId.value) tagValueTypeId.markAsDirty();
  }

  updateValue({ tagId }: Label, values: LabelListValue[]): void {
    // The saved values go to the service's copy of the label, because sentDefinition sends them as
    // null with the form.
    this.service.keep(tagId, () => ({ values }));
  }

  updateAdditionalInfo({ tagId }: Label, additionalInfo: Label[]): void {
    this.service.keep(tagId, () => ({ additionalInfo }));
  }

  /**
   * Asks whether another label loses its role as the list of buildings. The newest labels are loaded for this, because a
   * colleague may have chosen another one.
   */
  async #mayHoldBuildings({ tagName, buildingstructure }: LabelFormValues): Promise<boolean> {
    // Without the flag nothing is loaded, and the empty message lets the saving continue without a
    // question.
    const message = buildingstructure ? whatNeedsBuildings(await firstValueFrom(this.service.getNewestLabels())) : '';
    const title = `Set "${tagName}" as building structure?`;
    return !message || this.#dialogs.confirm({ title, message });
  }

  async #mayChange({ tagValueTypeId, isguestinstance }: LabelFormValues, stored: Label): Promise<boolean> {
    // The comparison with false is strict because a missing value list gives undefined, which must
    // not stop the saving. Open edits are saved before any question is asked.
    if ((await this.valuesEditor()?.saveOpen()) === false) return false;
    // If the new type doesn't keep the values, this answer alone decides, and the question about
    // guests is skipped.
    if (!keepsValues(stored.tagValueTypeId, tagValueTypeId!)) return this.#dialogs.confirm(typeQuestion(stored));
    // The count of guests matters only when the flag goes from on to off. Every other combination
    // returns here without a request.
    if (isOn(isguestinstance) || !isOn(stored.isguestinstance)) return true;
    // A failed count becomes undefined, so the error doesn't end the saving and contactQuestion
    // decides without a number.
    const counted = this.service.countGuestsWithSeveralValues(stored.tagId).pipe(catchError(() => of(undefined)));
    const question = contactQuestion(stored, (await firstValueFrom(counted))?.count);
    return !question || this.#dialogs.confirm(question);
  }

  async deleteLabel({ tagId, tagName, buildingstructure }: Label): Promise<void> {
    // These texts only add to the question, so a failure to load them doesn't prevent the
    // deletion.
    const texts = await firstValueFrom(this.service.getTextsNaming(tagId)).catch(() => undefined);
    const question = `Delete "${tagName}" and its values on every record?`;
    const needed = isOn(buildingstructure) ? whatNeedsBuildings(this.service.customList.rows()) : '';
    const message = [question, needed, whatNamesIt(texts)].filter(Boolean).join(' ');
    if (!(await this.#dialogs.confirm({ message }))) return;
    this.service.deleteLabel(tagId).subscribe({
      // With a null id, label() finds no row and the page no longer refers to the deleted label.
      next: () => this.#id.set(null),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  #load(): Observable<Label | undefined> | undefined {
    const id = this.#id();
    return id === null ? undefined : this.service.getCustomLabel(id).pipe(this.#leaveIfMissing);
  }

  /**
   * A new label leads to the page of the buildings or to its own page, for example from "new" to
   * "custom/42". A stored label stays open unless it was saved as inactive, which leads back to
   * the list. Replacing the history entry keeps the Back button from returning to the finished
   * form.
   */
  #goOn({ tagId, active, buildingstructure }: Partial<Label>): void {
    if (this.#id() === null) {
      const next = isOn(buildingstructure) ? '/main/administration/buildings' : `${labelsPath}/custom/${tagId}`;
      void this.#router.navigateByUrl(next, { replaceUrl: true });
    } else if (!isOn(active)) void this.#router.navigateByUrl(labelsPath, { replaceUrl: true });
  }
}
