/*
 * Keeps the lists of the service catalogue for the whole app and sends the requests that change
 * it. Each shared list is a `LoadedList` with a function that fetches it; pages call a method to
 * load it and read the rows from the field. The other methods return an observable for a single
 * request. Small private helpers build the paths, add the customer's id and pass on the version
 * for updates. No change reloads a list here, so the caller has to load the affected one
 * afterwards.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { CustomerMessage } from '../guest-messages/stored-message.model';
import type { LabelFilterRow } from '../label-filter/label-filter.model';
import type { RecordStatus } from '../records/record.model';
import type {
  ServiceCategory,
  ServiceChoice,
  ServiceDepartment,
  ServiceFamily,
  ServiceItem,
  ServiceItemFamilyLink,
  ServiceItemOption,
  ServiceItemRequest,
  ServiceOption,
  ServiceType,
} from './service.model';

/** Fields in which null has a meaning. A missing field means the same as null. */
const withoutValues = { ServiceValue: null, alert: null, customerMessageId: null, customerEventId: null };

interface Changed {
  message: string;
}

/**
 * Methods that return this leave the new id to the caller; those that pipe it through `messageOf`
 * drop the id.
 */
interface Added extends Changed {
  insertId: number;
}

/**
 * The ids in the sequence that the rows should have. The pages build it with `basedOn`, so that
 * `versionOf` can be applied to it.
 */
interface Order {
  IdList: number[];
}

/**
 * Leaves out the id, which a new category doesn't have yet; the method that updates a category
 * adds it to the type again.
 */
type CategoryRequest = Omit<ServiceCategory, 'refServiceCategoryId'> & { providerId: null };

/**
 * Loads and changes the catalogue of services. A change emits the server's text for the user, and for a new entry also its id.
 */
@Injectable({ providedIn: 'root' })
export class ServicesService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /**
   * The lists get functions instead of observables, so each run builds its request anew, with the
   * customer id of that moment.
   */
  readonly items = new LoadedList(() => this.getServiceItems());
  readonly typesList = new LoadedList(() => this.#read<ServiceType>('fetchServiceTypes'));
  readonly categories = new LoadedList(() => this.#read<ServiceCategory>('fetchServiceCategoriesByProvider'));
  readonly families = new LoadedList(() => this.#read<ServiceFamily>('fetchServiceFamilies'));
  readonly options = new LoadedList(() => this.#read<ServiceOption>('getOptionsByCustomer'));
  readonly guestStatuses = new LoadedList(() => this.#read<RecordStatus>('statusofGuestServiceList'));

  serviceItemsByProvider(): void {
    this.items.load();
  }

  fetchServiceTypes(): void {
    this.typesList.load();
  }

  fetchServiceCategoriesByProvider(): void {
    this.categories.load();
  }

  updateFamilyList(): void {
    this.families.load();
  }

  getAssignDepartments(): Observable<ServiceDepartment[]> {
    return this.#read('getAssignDepartments');
  }

  getOptionsByCustomerByCustomer(): void {
    this.options.load();
  }

  statusofGuestServiceList(): void {
    this.guestStatuses.load();
  }

  /** Loads the newest services without changing the list. */
  getServiceItems(): Observable<ServiceItem[]> {
    // The row is spread after the defaults, so the server's values win: a row without `alert` gets
    // null, but one with `alert: 0` keeps 0.
    return this.#read<ServiceItem>('serviceItemsByProvider').pipe(
      map((items) => items.map((item) => ({ ...withoutValues, ...item }))),
    );
  }

  /**
   * Uses the same operation as `families`, narrowed to one type, and leaves the shared list alone.
   * A family with the id 7 and the name Popular becomes `{ value: 7, title: 'Popular' }`.
   */
  getNewServiceFamilies(serviceType: number): Observable<ServiceChoice[]> {
    return this.#read<ServiceFamily>('fetchServiceFamilies', `&serviceType=${serviceType}`).pipe(
      map((families) =>
        families.map((family) => ({ value: family.customerServiceFamilyId, title: family.familyName })),
      ),
    );
  }

  fetchServiceItemFamiliesById(serviceId: number): Observable<ServiceItemFamilyLink[]> {
    return this.#read('fetchServiceItemFamiliesById', `&serviceId=${serviceId}`);
  }

  fetchAllServiceItemSubOptions(serviceId: number): Observable<ServiceItemOption[]> {
    return this.#read('fetchAllServiceItemSubOptions', `&serviceId=${serviceId}`);
  }

  serviceGetTagFilterLines(serviceId: number): Observable<LabelFilterRow[]> {
    return this.#read('getTagFilterLines', `&serviceId=${serviceId}`);
  }

  getMessagesByCustomer(): Observable<CustomerMessage[]> {
    // This path lies outside `/services`, and the answer is an object around the list, so `#read`
    // doesn't fit. If the object has no list, the result is an empty one.
    const path = `/customerMessage/getMessagesByCustomer?customerId=${this.#login.user.customerId}`;
    return this.#appServer
      .getURL<{ customerMessages?: CustomerMessage[] }>(path)
      .pipe(map(({ customerMessages = [] }) => customerMessages));
  }

  addServiceItem(item: ServiceItemRequest): Observable<string> {
    return this.#add('addServiceItem', item).pipe(messageOf);
  }

  updateServiceItem(item: ServiceItemRequest & { id: string }): Observable<string> {
    return this.#update('updateServiceItem', item);
  }

  removeServiceItem(serviceId: number): Observable<string> {
    return this.#update('removeServiceItem', { serviceId });
  }

  /**
   * Passes what identifies the service and the new value as separate arguments. Unlike `#update`,
   * it hands over no version.
   */
  toggleServiceItemAvailability({ serviceId, avail }: { serviceId: number; avail: 0 | 1 }): Observable<string> {
    return this.#appServer
      .set<Changed>('/services/toggleServiceItemAvailability', this.#own({ serviceId }), { avail })
      .pipe(messageOf);
  }

  updateServiceItemOrder(order: Order): Observable<string> {
    return this.#updateBeside('updateServiceItemOrder', order);
  }

  updateServiceDepartment(request: { serviceId: number; departmentId: number }): Observable<string> {
    return this.#updateBeside('updateServiceDepartment', request);
  }

  /** Adds an option to the catalogue. */
  addServiceItemOptions(option: { name: string; description: string }): Observable<Added> {
    return this.#add('addServiceItemOptions', option);
  }

  /** Adds an option to a service. With the option id 0, it is first created in the catalogue. */
  addOneServiceItemOptions(
    option: ServiceItemOption & { serviceItemId: number; description: string },
  ): Observable<Added> {
    return this.#add('addOneServiceItemOptions', option);
  }

  updateServiceItemOptions(option: Omit<ServiceItemOption, 'name'>): Observable<string> {
    return this.#update('updateServiceItemOptions', option);
  }

  removeServiceItemOptions(link: { serviceItemOptionId: number }): Observable<string> {
    return this.#update('removeServiceItemOptions', link);
  }

  /**
   * Adds a service to a family. `serviceFamilyId` is the id of the family, but the new id is that of the record that links
   * both.
   */
  addFamilyToItem(request: { serviceId: number; serviceFamilyId: number }): Observable<Added> {
    return this.#add('addFamilyToItem', request);
  }

  /** Removes a service from a family. Here `serviceFamilyId` is the id of the record that links both. */
  removeFamilyFromItem(serviceFamilyId: number): Observable<string> {
    return this.#update('removeFamilyFromItem', { serviceFamilyId });
  }

  addServiceFamily(family: { serviceFamily: string; serviceType: number }): Observable<string> {
    return this.#add('addServiceFamily', family).pipe(messageOf);
  }

  updateServiceFamilyOrder(order: Order): Observable<string> {
    return this.#updateBeside('updateServiceFamilyOrder', order);
  }

  addServiceItemCategory(category: CategoryRequest): Observable<Added> {
    return this.#add('addServiceItemCategory', category);
  }

  updateServiceItemCategory(category: CategoryRequest & { refServiceCategoryId: number }): Observable<string> {
    return this.#update('updateServiceItemCategory', category);
  }

  updateServiceCategoryOrder(order: Order): Observable<string> {
    return this.#updateBeside('updateServiceCategoryOrder', order);
  }

  /**
   * `query` is appended as it stands, so it must start with `&` and be encoded already; the
   * callers insert only numbers. For customer 12 and service 5, `fetchServiceItemFamiliesById`
   * reads `/services/fetchServiceItemFamiliesById?customerId=12&serviceId=5`.
   */
  #read<T>(operation: string, query = ''): Observable<T[]> {
    return this.#appServer.getURL(`/services/${operation}?customerId=${this.#login.user.customerId}${query}`);
  }

  /**
   * Emits the whole answer, since some callers need the new id, and passes no version, unlike the
   * helpers for updates.
   */
  #add(operation: string, body: object): Observable<Added> {
    return this.#appServer.post(`/services/${operation}`, this.#own(body));
  }

  /**
   * Differs from `#update` only in the method of `AppServerService` that it calls. The version is
   * taken from the original `body`, because `#own` returns a new object and not the one that
   * `basedOn` made.
   */
  #updateBeside(operation: string, body: object): Observable<string> {
    return this.#appServer
      .updateBeside<Changed>(`/services/${operation}`, this.#own(body), versionOf(body))
      .pipe(messageOf);
  }

  #update(operation: string, body: object): Observable<string> {
    return this.#appServer.update<Changed>(`/services/${operation}`, this.#own(body), versionOf(body)).pipe(messageOf);
  }

  /**
   * The customer's id comes last, so it replaces a `customerId` that the body may already have.
   * The caller's object stays unchanged.
   */
  #own(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}

/**
 * May stand below the class because the methods read it only when they are called, after the whole
 * module has run.
 */
const messageOf = map(({ message }: Changed) => message);
