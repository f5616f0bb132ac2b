import { Component, input } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

/**
 * A group of fields that few services need. It is collapsed and shows a summary. It expands when the user opens it, or if one
 * of its fields is invalid.
 */
@Component({
  selector: 'app-field-group',
  imports: [MatExpansionModule],
  host: { class: 'panels' },
  template: `
    <mat-expansion-panel #panel (reveal)="panel.open()">
      <mat-expansion-panel-header>
        <mat-panel-title>{{ heading() }}</mat-panel-title>
        <mat-panel-description>{{ summary() }}</mat-panel-description>
      </mat-expansion-panel-header>
      <div><ng-content /></div>
    </mat-expansion-panel>
  `,
  styles: 'div { padding-top: 0.375rem; font: var(--mat-sys-body-medium); letter-spacing: normal; }',
})
export class FieldGroupComponent {
  readonly heading = input.required<string>();
  readonly summary = input('');
}
