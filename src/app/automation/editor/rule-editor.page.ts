/*
 * Loads a rule or a template, shows it as a stepper and saves it through the workflow engine
 * service. The Editor object runs loading, the loop check and saving. The component provides its
 * own RuleForm, so the step components that inject it all edit the same form groups. The visible
 * steps are computed from that form, and their validity decides whether the user can move on and
 * which steps are marked as errors.
 */
import { STEPPER_GLOBAL_OPTIONS } from '@angular/cdk/stepper';
import { Component, computed, ElementRef, inject, Injector, input, signal } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { MatStepperModule } from '@angular/material/stepper';
import { Router } from '@angular/router';
import { map } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { leadTo, mistakesIn } from '../../shared/forms/mistakes';
import { loopRefusal } from '../rule-needs.model';
import { WorkflowEngineService } from '../workflow-engine.service';
import { RuleForm } from './form/rule-form';
import { ActionCardComponent } from './steps/action-card.component';
import { ConditionsStepComponent } from './steps/conditions-step.component';
import { NextRunComponent } from './steps/next-run.component';
import { RuleStepComponent } from './steps/rule-step.component';
import { TimeTriggerComponent } from './steps/time-trigger.component';

const actionImportDialog = lazyDialog(() => import('./parts/action-import.dialog'));

/** The editor for a rule, with a step for each part. It opens a stored rule, a new rule, or a new rule from a template. */
@Component({
  selector: 'app-workflow-rule-editor',
  imports: [
    ActionCardComponent,
    ConditionsStepComponent,
    formParts,
    MatStepperModule,
    NextRunComponent,
    RuleStepComponent,
    TimeTriggerComponent,
  ],
  providers: [
    RuleForm,
    { provide: STEPPER_GLOBAL_OPTIONS, useValue: { showError: true, displayDefaultIndicatorType: false } },
  ],
  templateUrl: './rule-editor.page.html',
  styleUrls: ['./rule-editor.page.scss', './parts/note.scss'],
})
export class WorkflowRuleEditor {
  /**
   * The fields below are initialised in order, so rule must stay above editor, whose initialiser
   * already reads the rule's form and drafts.
   */
  readonly #dialogs = injectDialogs();
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #engine = inject(WorkflowEngineService);
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  protected readonly rule = inject(RuleForm);

  readonly weId = input<string>();
  readonly templateId = input<string>();

  protected readonly editor = new Editor({
    form: this.rule.form,
    derived: ['rule', 'timeTriggers', 'valueTriggers', 'actions'],
    drafts: this.rule.drafts,
    // The template's id takes precedence over the rule's id, and usingTemplate() tells the request
    // which kind it is. With neither id, nothing is requested and the form starts as a new rule.
    // The reply is a list, of which the first entry is used.
    load: () => {
      const id = this.templateId() ?? this.weId();
      return id
        ? this.#engine.getWorkflowEngineRule(id, this.rule.usingTemplate()).pipe(map(([first]) => first))
        : undefined;
    },
    // The dialog opens only if mayLoop() is true. In that case the user's answer becomes the
    // result.
    prepare: () => !this.rule.mayLoop() || this.#mayRiskLoop(),
    save: (_values, stored) => this.#engine.saveWorkflowEngineRule(basedOn(stored, this.rule.payload())),
    saved: ({ transactionworkflowId: id }) => {
      void this.#notices.show('Workflow Rule Saved');
      // A rule that was opened by its weId stays where it is. Otherwise the page moves to the id
      // from the reply, and replaceUrl swaps the history entry, so that Back does not return to
      // the form for a new rule.
      if (id && !this.weId()) void this.#router.navigate(['/main/automation/rule', id], { replaceUrl: true });
    },
  });

  /**
   * An index into steps(), which holds only the visible steps. With Rule, Conditions and Actions
   * shown, 1 means Conditions.
   */
  protected readonly step = signal(0);
  /** Steps that the user tried to leave while they were incomplete. They are marked as errors. */
  readonly #refused = signal<string[]>([]);
  /**
   * Validity of a form control is not a signal. Reading rule.changes() ties this computation to
   * the form; without it, the error marks would go stale.
   */
  protected readonly steps = computed(() => {
    const { rule } = this;
    rule.changes();
    const all: [string, AbstractControl, boolean][] = [
      ['Rule', rule.ruleForm, true],
      ['Schedule', rule.timeTriggers, rule.isTimeRule()],
      ['Conditions', rule.valueTriggers, rule.hasConditions()],
      ['Actions', rule.actions, true],
    ];
    return all
      .filter(([, , isShown]) => isShown)
      .map(([name, control]) => {
        // An untouched new rule shows no errors. They appear after a save attempt, for a stored
        // rule, or for a step that next() refused.
        const isExpected = this.editor.tried() || this.editor.stored() || this.#refused().includes(name);
        return { name, control, invalid: control.invalid, hasError: control.invalid && Boolean(isExpected) };
      });
  });
  protected readonly heading = computed(() =>
    this.weId() ? (this.editor.stored() && this.rule.rule().transactionworkflowname) || 'Rule' : 'New Rule',
  );

  constructor() {
    // Inputs have no values yet while the constructor runs, so the form receives a function that
    // reads templateId later.
    this.rule.usingTemplate = () => this.templateId() !== undefined;
  }

  /** Goes to the next step. If this step is incomplete, shows the missing fields instead. */
  protected next(): void {
    const { name, control } = this.steps()[this.step()]!;
    if (!control.invalid) return this.step.update((step) => step + 1);
    // A second refusal adds the same name again, which is harmless because the list is only
    // searched with includes().
    this.#refused.update((names) => [...names, name]);
    control.markAllAsDirty();
    control.markAllAsTouched();
    // The search is passed as a function, because the marks set above are not drawn yet at this
    // point. It is limited to the element of this step and takes the first mistake.
    leadTo(() => mistakesIn(this.#element.querySelector(`[data-step="${name}"]`))[0], this.#injector);
  }

  protected async importAction(): Promise<void> {
    const action = await this.#dialogs.open(actionImportDialog);
    if (action) this.rule.importAction(action);
  }

  #mayRiskLoop(): Promise<boolean> {
    const title = 'Possible Loop';
    // Without the superAdmin right, the user sees the refusal and can only acknowledge it. With
    // it, the user can confirm and continue.
    if (!this.#login.may('superAdmin')) {
      return this.#dialogs.confirm({ title, message: loopRefusal, buttons: [{ label: 'OK', value: '' }] });
    }
    return this.#dialogs.confirm({
      title,
      message: 'Please confirm that the this rule would not result in a loop',
      buttons: [
        { label: 'Cancel', value: '' },
        { label: 'Confirm', value: true },
      ],
    });
  }
}
