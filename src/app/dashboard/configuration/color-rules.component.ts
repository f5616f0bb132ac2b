/*
 * Edits the color rules of one configuration record. Each rule joins an option of the record with
 * a form control for its color and a unique name. Changes of a color go directly into the option,
 * while adding or removing a rule replaces the record's `options`. In both cases `changed` tells
 * the parent, which holds the record.
 */
import { Component, linkedSignal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatExpansionModule } from '@angular/material/expansion';

import { LabelFilterComponent } from '../../label-filter/label-filter.component';
import { ColorFieldComponent } from '../../shared/fields/color-field.component';
import { optional } from '../../shared/forms/controls';
import type { OptionValue } from '../dashboard.model';
import { OptionEditor } from './option-editor';

/**
 * Shared by all instances and never reset, so that rule names stay unique when several panels are
 * open.
 */
let count = 0;

/** Edits rules that colour units or stays. Each rule has a label filter and a color. */
@Component({
  selector: 'app-color-rules',
  imports: [ColorFieldComponent, LabelFilterComponent, MatButton, MatExpansionModule],
  template: `
    <div class="panels">
      <mat-expansion-panel>
        <mat-expansion-panel-header>
          <mat-panel-title>{{ record().dashboardConfigurationName }}</mat-panel-title>
        </mat-expansion-panel-header>
        <ng-template matExpansionPanelContent>
          @for (rule of rules(); track rule) {
            <div class="rule">
              <app-color-field label="Color" [control]="rule.color" />
              <label-filter [nameSuffix]="rule.name" [labelFilter]="rule.option" [tags]="labels()" />
              <div>
                <button matButton type="button" class="warn" (click)="removeOption($index)">Remove Option</button>
                @if ($last) {
                  <button matButton type="button" (click)="addOption()">Add Option</button>
                }
              </div>
            </div>
          }
        </ng-template>
      </mat-expansion-panel>
    </div>
  `,
  styles: `
    .panels {
      max-width: none;
    }
    .rule {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.5rem;
      padding-block: 0.5rem;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
  `,
})
export class ColorRulesComponent extends OptionEditor {
  /**
   * Starts again when the input receives another record. Replacing `options` within the same
   * record doesn't trigger that, so the existing controls survive adding and removing.
   */
  protected readonly rules = linkedSignal(() => this.record().options.map((option) => this.#ruleOf(option)));

  protected addOption(): void {
    this.rules.update((rules) => [...rules, this.#ruleOf({ labels: [], colorValue: '#000000' })]);
    this.#tell();
  }

  protected removeOption(index: number): void {
    const left = this.rules().filter((_, place) => place !== index);
    // At least one rule stays, because the button for adding sits in the last rule. Removing the
    // only rule leaves an empty one without labels or color.
    this.rules.set(left.length ? left : [this.#ruleOf({ labels: [] })]);
    this.#tell();
  }

  #ruleOf(option: OptionValue) {
    const color = optional();
    // The value is set before the subscription, so that building a rule doesn't count as a change
    // by the user.
    color.setValue(option.colorValue ?? null);
    color.valueChanges.subscribe((value) => {
      // A cleared color becomes undefined, which JSON text leaves out. The dialog compares options
      // as such text.
      option.colorValue = value ?? undefined;
      this.changed.emit();
    });
    return { option, color, name: `rule${++count}` };
  }

  #tell(): void {
    // The record must be updated before the event, so that a listener already finds the new
    // options.
    this.record().options = this.rules().map(({ option }) => option);
    this.changed.emit();
  }
}
