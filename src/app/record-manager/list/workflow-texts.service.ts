import { inject, Injectable, signal } from '@angular/core';

import { AppServerService } from '../../core/app-server.service';
import { LoginService } from '../../core/login.service';

const workflows = ['welcomeWorkflow', 'roomreadyWorkflow', 'overallWorkflow', 'thankyouWorkflow'] as const;

/** What the four messages of a stay are about. */
export type WorkflowTexts = Partial<Record<(typeof workflows)[number], string>>;

/** The tooltips of the marks with which a list shows the messages that a stay has been sent. */
@Injectable({ providedIn: 'root' })
export class WorkflowTextsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #tooltip = signal<WorkflowTexts>({});

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.getToolTip());
    this.#login.sessionEnded.subscribe(() => this.#tooltip.set({}));
    if (this.#login.user.customerId) this.getToolTip();
  }

  /** Reading it in a template follows its changes. */
  get tooltip(): WorkflowTexts {
    return this.#tooltip();
  }

  getToolTip(): void {
    const { customerId } = this.#login.user;
    this.#appServer
      .query<{ workflowId: number; Description: string }[]>('/guest/getWorkflowforToolTip/', { customerId })
      .subscribe({
        next: (list) => {
          const texts = list.map(({ workflowId, Description }) => [workflows[workflowId - 1], Description]);
          this.#tooltip.update((before) => ({ ...before, ...Object.fromEntries(texts) }));
        },
        error: (failure: unknown) => console.error(failure),
      });
  }
}
