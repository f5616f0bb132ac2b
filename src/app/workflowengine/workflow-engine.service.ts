/*
 * Loads the customer's rules and keeps the latest list for its subscribers. The list is empty
 * until the first answer arrives, and again once the session has ended.
 */
import { inject, Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import type { WorkflowRule } from './workflow-rule.model';

/** The customer's automation rules. */
@Injectable({ providedIn: 'root' })
export class WorkflowEngineService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly workflowRules = new BehaviorSubject<WorkflowRule[]>([]);

  constructor() {
    // The service lives as long as the app: without this, the rules of one login would still be
    // there for the next.
    this.#login.sessionEnded.subscribe(() => this.workflowRules.next([]));
  }

  getWorkflowRules(): void {
    const path = `/workflowengine/getWorkflowengineRules?customerId=${this.#login.user.customerId}`;
    this.#appServer.getURL<WorkflowRule[]>(path).subscribe({
      next: (rules) => this.workflowRules.next(rules),
      // A failed request leaves the list with its last value.
      error: (failure: unknown) => console.error(failure),
    });
  }
}
