import { inject, Injectable, signal } from '@angular/core';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';

const workflows = ['welcomeWorkflow', 'roomreadyWorkflow', 'overallWorkflow', 'thankyouWorkflow'] as const;

/** The descriptions of the four automatic messages of a stay. */
export type WorkflowTexts = Partial<Record<(typeof workflows)[number], string>>;

/** Loads the tooltips for the marks that show which automatic messages a stay has been sent. */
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

  /** The descriptions. This is a signal, so templates follow its changes. */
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
