import { ChangeDetectionStrategy, Component } from '@angular/core';
import { MatTabsModule } from '@angular/material/tabs';
import { RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';

/** The frame of the pages about labels. */
@Component({
  selector: 'app-labels-root',
  imports: [MatTabsModule, RouterLink, RouterLinkActive, RouterOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <nav mat-tab-nav-bar aria-label="Labels" mat-stretch-tabs="false" [tabPanel]="panel">
      @for (tab of tabs; track tab.path) {
        <a #link="routerLinkActive" mat-tab-link routerLinkActive [routerLink]="tab.path" [active]="link.isActive">
          {{ tab.name }}
        </a>
      }
    </nav>
    <mat-tab-nav-panel #panel><router-outlet /></mat-tab-nav-panel>
  `,
  styles: `
    a.mat-mdc-tab-link {
      padding-inline: var(--page-gap);
    }
  `,
})
export class LabelsRootComponent {
  readonly tabs = [
    { path: 'custom-labels', name: 'Custom Labels' },
    { path: 'custom-labels-reorder', name: 'Custom Labels Reorder' },
  ];
}
