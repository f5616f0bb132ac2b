import { Location } from '@angular/common';
import { Component, computed, DestroyRef, effect, inject, input, numberAttribute, untracked } from '@angular/core';
import { MatTabsModule } from '@angular/material/tabs';
import { Router, RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';

import { buttonParts } from '../../shared/page/button-parts';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { PageComponent } from '../../shared/page/page.component';
import { OpenTaskService } from '../open-task.service';
import { injectWords, statusTones } from '../task-texts';

/** The page of a task. Its tabs are created when the task is loaded, and again for the next task. */
@Component({
  selector: 'task-details',
  imports: [buttonParts, EmptyStateComponent, RouterLink, RouterLinkActive, MatTabsModule, PageComponent, RouterOutlet],
  template: `
    @let task = open.activeTask();
    <app-page [heading]="'Task ' + taskId()" [detail]="subject()" [loading]="!task && !open.failure()">
      @if (task) {
        <span pageActions class="badge" [class]="tones[task.maintenancestatusId]">
          {{ task.statusname }}{{ task.archived ? ' · Archived' : '' }}
        </span>
      }
      <div class="tabs">
        @if (hasCome && !isNarrow()) {
          <button type="button" matButton (click)="history.back()"><mat-icon svgIcon="arrow_back" />Back</button>
        }
        <nav mat-tab-nav-bar disablePagination aria-label="Task" [mat-stretch-tabs]="isNarrow()" [tabPanel]="panel">
          @for (tab of tabs; track tab.path) {
            <a
              #link="routerLinkActive"
              mat-tab-link
              replaceUrl
              routerLinkActive
              [routerLink]="tab.path"
              [active]="link.isActive"
              >{{ tab.name }}</a
            >
          }
        </nav>
      </div>
      <mat-tab-nav-panel #panel>
        @if (task) {
          <router-outlet />
        } @else if (open.failure(); as text) {
          <app-empty-state role="alert" icon="sync_problem" heading="This task couldn't be opened" [text]="text">
            <button type="button" matButton="tonal" (click)="open.getTaskInfo()">Try again</button>
          </app-empty-state>
        }
      </mat-tab-nav-panel>
    </app-page>
  `,
  styles: `
    .tabs {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      margin-bottom: 1rem;
      border-bottom: 1px solid var(--mat-sys-outline-variant);

      --mat-tab-divider-height: 0;
      --mat-tab-container-height: 2.75rem;
    }
    nav {
      flex: 1;
    }
    @media (width <= 28.125em) {
      nav a {
        min-width: 0;
        padding: 0 0.5rem;
      }
    }
  `,
})
export class TaskDetailsComponent {
  readonly #router = inject(Router);
  readonly #words = injectWords();
  protected readonly history = inject(Location);
  protected readonly open = inject(OpenTaskService);

  readonly taskId = input.required({ transform: numberAttribute });

  /** Whether the user came from another page of the console, so that "Back" has a target. */
  protected readonly hasCome = Boolean(
    (this.#router.currentNavigation() ?? this.#router.lastSuccessfulNavigation())?.previousNavigation,
  );
  protected readonly isNarrow = injectNarrowScreen();
  protected readonly tones = statusTones;
  protected readonly tabs = [
    { name: 'Log', path: 'tasklog' },
    { name: 'Update', path: 'update' },
    { name: 'Labels', path: 'labels' },
    { name: 'Checklist', path: 'evaluation' },
  ];
  protected readonly subject = computed(() => {
    const { displayName, roomNum } = this.open.activeTask() ?? {};
    return [roomNum && `${this.#words().room} ${roomNum}`, displayName].filter(Boolean).join(' · ');
  });

  constructor() {
    effect(() => {
      const id = this.taskId();
      untracked(() => this.open.setActiveTask(id));
    });
    inject(DestroyRef).onDestroy(() => this.open.setActiveTask(undefined));
  }
}
