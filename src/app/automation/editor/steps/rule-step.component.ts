/*
 * Shows the general settings of a rule and keeps the record set in line with the chosen object.
 * The fields are bound directly to the controls of the shared RuleForm, so the step holds no
 * values of its own. Choosing a trigger type, an object or a record set also calls the form, which
 * lets the other steps adapt. Which extra options appear depends on the trigger type: a goal
 * action and immediate execution are offered only for a value change.
 */
import { Component, computed, inject } from '@angular/core';

import { formParts } from '../../../shared/forms/form-parts';
import { WorkflowTriggerType } from '../../workflow-rule.model';
import { RuleForm } from '../form/rule-form';

/** The first step: the rule's name, and the records that it watches. */
@Component({
  selector: 'app-rule-step',
  imports: [formParts],
  template: `
    @let meta = form.lookups.meta();
    @let type = form.rule().workflowtriggertypeId;
    <section>
      <div class="field-row">
        <mat-slide-toggle [formControl]="c.active">Active</mat-slide-toggle>
        @if (!form.rule().active) {
          <span class="word">The rule is off. It does nothing yet.</span>
        }
      </div>
      <div class="field-row" (change)="form.nameEntered()">
        <app-text-field class="long" label="Name" [control]="c.transactionworkflowname" />
        <app-text-field class="long" label="Description" [control]="c.description" />
      </div>
      <div class="field-row">
        <app-select-field
          label="Trigger Type"
          none="None"
          optionValue="workflowtriggertypeId"
          optionText="workflowtriggertypename"
          [control]="c.workflowtriggertypeId"
          [options]="meta.refworkflowtriggertype"
          (chosen)="form.triggerTypeChosen()"
        />
        <app-select-field
          label="Object"
          none="None"
          optionValue="workflowengineobjectId"
          optionText="workflowengineobjectname"
          [control]="c.workflowengineobjectId"
          [options]="meta.workflowengineobject"
          (chosen)="objectChosen()"
        />
        <app-select-field
          label="Record"
          none="None"
          optionValue="workflowenginerecordId"
          optionText="workflowenginerecordname"
          [control]="c.workflowenginerecordId"
          [options]="recordSets()"
          (chosen)="form.recordSetChosen()"
        />
        @if (type === Type.valueChange) {
          <app-select-field
            label="Goal Action"
            none="None"
            optionValue="actionId"
            optionText="actionname"
            [control]="c.goalaactionId"
            [options]="meta.refaction"
          />
        }
      </div>
      <div class="field-row">
        <mat-checkbox [formControl]="c.template"> Template</mat-checkbox>
        @if (type === Type.valueChange) {
          <mat-checkbox [formControl]="c.executeimmediately">Execute immediately</mat-checkbox>
        }
        @if (type) {
          <mat-checkbox [formControl]="c.singleexecution">Only once for each record</mat-checkbox>
        }
      </div>
    </section>
  `,
  styleUrl: './_step.scss',
})
export class RuleStepComponent {
  /**
   * Must come before c, whose initialiser reads it.
   */
  protected readonly form = inject(RuleForm);
  /**
   * The controls themselves, not copies: a change in the template is at once a change to the rule.
   */
  protected readonly c = this.form.ruleForm.controls;
  /**
   * Gives the template access to the enum, since a template can only reach members of its
   * component.
   */
  protected readonly Type = WorkflowTriggerType;

  /**
   * Each record set belongs to one object, and only those of the chosen object are offered. The
   * list is computed from the form's rule, so it follows the choice without a call.
   */
  protected readonly recordSets = computed(() => {
    const object = this.form.rule().workflowengineobjectId;
    return this.form.lookups.meta().workflowenginerecord.filter((set) => set.workflowengineobjectId === object);
  });

  /** Other objects have other record sets, so the choice is reset. If there is only one, it is chosen automatically. */
  protected objectChosen(): void {
    // Taking two entries is enough to tell one from several. One set gives its id; no set or two
    // sets give null, and the user has to choose.
    const [only, another] = this.recordSets();
    // The new set must be in place before the two calls below, so that the form reacts to the new
    // choice and not to a set of the former object.
    this.c.workflowenginerecordId.setValue(only && !another ? only.workflowenginerecordId : null);
    this.form.objectChosen();
    // The record set was changed by code and not picked in its field, so the form is told here as
    // well.
    this.form.recordSetChosen();
  }
}
