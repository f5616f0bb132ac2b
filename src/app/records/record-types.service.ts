/*
 * Holds two lists for the current customer, the types of contacts and the types of stays, and
 * exposes each as a `LoadedList` and as its stream. Both are requested when a session starts, and
 * each can be requested again on its own. All requests go through one helper that adds the
 * customer's id.
 */
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import { recordAddresses } from './record-addresses.model';

export interface ContactType {
  contacttypeId: number;
  contacttypename: string;
}

export interface InstanceType {
  refInstanceTypeId: number;
  instanceTypeName: string;
}

/** Loads the types of contacts and of stays. */
@Injectable({ providedIn: 'root' })
export class RecordTypesService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /**
   * The request is built in a callback, so the customer's id is read when the callback runs and
   * not when the service is created.
   */
  readonly contactTypeList = new LoadedList(() => this.#ask<ContactType>(recordAddresses.contactTypes));
  readonly instanceTypeList = new LoadedList(() => this.#ask<InstanceType>(recordAddresses.instanceTypes));

  readonly contactTypes = this.contactTypeList.stream;
  readonly instanceTypes = this.instanceTypeList.stream;

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.#load());
    // Covers a service that is first created when the customer is already known, without waiting
    // for the next `sessionStarted`.
    if (this.#login.user.customerId) this.#load();
  }

  getContactTypes(): void {
    this.contactTypeList.load();
  }

  getInstanctTypes(): void {
    this.instanceTypeList.load();
  }

  #load(): void {
    this.getContactTypes();
    this.getInstanctTypes();
  }

  #ask<T>(path: string): Observable<T[]> {
    return this.#appServer.query(path, { customerId: this.#login.user.customerId });
  }
}
