import { inject, Injectable, signal } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { recordAddresses } from './record-addresses.model';

export interface ContactType {
  contacttypeId: number;
  contacttypename: string;
}

export interface InstanceType {
  refInstanceTypeId: number;
  instanceTypeName: string;
}

const workflows = ['welcomeWorkflow', 'roomreadyWorkflow', 'overallWorkflow', 'thankyouWorkflow'] as const;

/** What the four messages of a stay are about. */
export type WorkflowTexts = Partial<Record<(typeof workflows)[number], string>>;

/** The small lists that records refer to: their types, and what their messages are about. */
@Injectable({ providedIn: 'root' })
export class RecordTypesService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #tooltip = signal<WorkflowTexts>({});

  readonly contactTypes = new BehaviorSubject<ContactType[]>([]);
  readonly instanceTypes = new BehaviorSubject<InstanceType[]>([]);

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.#load());
    this.#login.sessionEnded.subscribe(() => {
      this.#tooltip.set({});
      this.contactTypes.next([]);
      this.instanceTypes.next([]);
    });
    if (this.#login.user.customerId) this.#load();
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
        error: report,
      });
  }

  getContactTypes(): void {
    this.#list<ContactType>(recordAddresses.contactTypes, this.contactTypes);
  }

  getInstanctTypes(): void {
    this.#list<InstanceType>(recordAddresses.instanceTypes, this.instanceTypes);
  }

  #load(): void {
    this.getToolTip();
    this.getContactTypes();
    this.getInstanctTypes();
  }

  #list<T>(path: string, into: BehaviorSubject<T[]>): void {
    const { customerId } = this.#login.user;
    this.#appServer.query<T[]>(path, { customerId }).subscribe({ next: (list) => into.next(list), error: report });
  }
}

/** What loads by itself fails quietly. */
const report = (failure: unknown) => console.error(failure);
