import { inject, Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import type { CustomerDocument } from './document.model';

/** The customer's document templates. */
@Injectable({ providedIn: 'root' })
export class DocumentsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly documentList = new BehaviorSubject<CustomerDocument[]>([]);

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.documentList.next([]));
  }

  get documents(): CustomerDocument[] {
    return this.documentList.value;
  }

  /** Active templates, inactive ones, or without an argument all. */
  getDocuments(docStatus: boolean | null = null): void {
    const { customerId } = this.#login.user;
    this.#appServer.post<CustomerDocument[]>('/documents/getCustomerDocuments', { customerId, docStatus }).subscribe({
      next: (documents) => this.documentList.next(documents),
      error: (failure: unknown) => console.error(failure),
    });
  }
}
