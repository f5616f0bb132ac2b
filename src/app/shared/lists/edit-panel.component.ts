import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, contentChild, input, linkedSignal, output, TemplateRef } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

import { TakesFocusDirective } from '../fields/takes-focus.directive';

/**
 * One entry of a short list, or the panel that adds an entry. It expands in its place, usually to a form with a `panelEditor`:
 * put that into an `ng-template`, which is created when the panel is first opened. An `appOrderHandle` is placed before it.
 */
@Component({
  selector: 'app-edit-panel',
  imports: [MatExpansionModule, NgTemplateOutlet, TakesFocusDirective],
  template: `
    <ng-content select="[appOrderHandle]" />
    <div class="panels">
      <mat-expansion-panel [appTakesFocus]="adds()" [(expanded)]="expanded" (opened)="opened.emit()">
        <mat-expansion-panel-header>
          <mat-panel-title>{{ typed() || untitled() }}</mat-panel-title>
          @if (detail()) {
            <mat-panel-description>{{ detail() }}</mat-panel-description>
          }
        </mat-expansion-panel-header>
        <ng-template matExpansionPanelContent>
          <div class="content"><ng-container [ngTemplateOutlet]="content()" /></div>
        </ng-template>
      </mat-expansion-panel>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr);
      align-items: start;
    }
    :host > ::ng-deep .order-handle {
      margin: 0.5rem 0.25rem 0 0;
    }
    .panels {
      flex: 1;
      grid-column: 2;
    }
    .content {
      padding-top: 0.375rem;
      font: var(--mat-sys-body-medium);
      letter-spacing: normal;
    }
  `,
})
export class EditPanelComponent {
  readonly heading = input.required<string | null | undefined>();
  /** Shown instead of an empty heading. */
  readonly untitled = input('');
  readonly detail = input<string>();
  /** For the panel that adds a new entry. */
  readonly adds = input(false, { transform: booleanAttribute });
  readonly opened = output();

  readonly open = input(false);

  readonly expanded = linkedSignal(() => this.open());
  /** The heading. The form inside can set it, so that it follows the name while the user types. */
  readonly typed = linkedSignal(() => this.heading());
  protected readonly content = contentChild.required(TemplateRef);
}
