import { inject, Injectable } from '@angular/core';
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

/** The types that contacts and stays can have. */
@Injectable({ providedIn: 'root' })
export class RecordTypesService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly contactTypes = new BehaviorSubject<ContactType[]>([]);
  readonly instanceTypes = new BehaviorSubject<InstanceType[]>([]);

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.#load());
    this.#login.sessionEnded.subscribe(() => {
      this.contactTypes.next([]);
      this.instanceTypes.next([]);
    });
    if (this.#login.user.customerId) this.#load();
  }

  getContactTypes(): void {
    this.#list<ContactType>(recordAddresses.contactTypes, this.contactTypes);
  }

  getInstanctTypes(): void {
    this.#list<InstanceType>(recordAddresses.instanceTypes, this.instanceTypes);
  }

  #load(): void {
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
