/*
 * Groups the services by department and moves one to another group by dragging or with the arrow
 * keys. Both ways end in `dropService`, which changes the row in `list` and saves the new
 * department. `groups` is computed from the rows of `list`, so a changed row moves to its new
 * group without further code. A group's position in `groups` is the `place` that the handlers work
 * with.
 */
import { CdkDrag, CdkDropList, CdkDropListGroup } from '@angular/cdk/drag-drop';
import { NgTemplateOutlet } from '@angular/common';
import { afterNextRender, Component, computed, inject, Injector } from '@angular/core';
import { map, switchMap, tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { LoadedList } from '../core/requests/loaded-list';
import { ListPageComponent } from '../shared/lists/list-page.component';
import { Ordering } from '../shared/lists/ordering';
import type { ServiceItem } from './service.model';
import { ServicesService } from './services.service';

const steps: Record<string, number | undefined> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

/**
 * Assigns services to departments. Each service is listed under the department that handles its orders, and can be dragged to
 * another.
 */
@Component({
  selector: 'app-services-assign-department',
  imports: [CdkDrag, CdkDropList, CdkDropListGroup, ListPageComponent, NgTemplateOutlet],
  templateUrl: './assign-department.page.html',
  styleUrl: './assign-department.page.scss',
})
export class AssignDepartmentComponent {
  readonly #injector = inject(Injector);
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ServicesService);

  /** The departments. They are loaded together with the services. */
  #departments = [{ departmentId: 0, description: 'Unassigned' }];
  /**
   * The departments have to be stored before the services arrive. `#departments` is a plain field,
   * not a signal, so `groups` notices new departments only when it is recalculated for new rows.
   * Keeping just the first entry, "Unassigned", prevents duplicates when the list is loaded again.
   */
  readonly #stored = new LoadedList(() =>
    this.#service.getAssignDepartments().pipe(
      map((all) =>
        all.map((department) => ({
          departmentId: Number(department.refDepartmentid),
          description: department.Description,
        })),
      ),
      tap((all) => (this.#departments = [this.#departments[0]!, ...all])),
      switchMap(() => this.#service.getServiceItems()),
    ),
  );
  protected readonly list = new Ordering<ServiceItem>(this.#stored, { id: 'ServiceItemID' });
  protected readonly groups = computed(() => {
    // `Number(null)` is 0, the id of "Unassigned", so services whose department is null are listed
    // there.
    const items = Map.groupBy(this.list.rows(), ({ departmentId }) => Number(departmentId));
    return this.#departments.map((group) => ({ ...group, items: items.get(group.departmentId) ?? [] }));
  });

  constructor() {
    this.#stored.load();
  }

  protected dropService(item: ServiceItem, place: number): void {
    // A place before the first or after the last group gives undefined, so arrow keys stop at both
    // ends. A drop on the service's present department saves nothing.
    const departmentId = this.groups()[place]?.departmentId;
    if (departmentId === undefined || departmentId === Number(item.departmentId)) return;
    const { ServiceItemID: serviceId } = item;
    this.list.change({
      row: item,
      // The changed service is copied rather than modified, so `item` keeps its former department.
      step: (items) =>
        items.map((current) => (current.ServiceItemID === serviceId ? { ...current, departmentId } : current)),
      save: () =>
        this.#service
          .updateServiceDepartment({ serviceId, departmentId })
          .pipe(tap(() => void this.#notices.show('Service Department Updated'))),
    });
  }

  protected step(event: KeyboardEvent, item: ServiceItem, place: number): void {
    const by = steps[event.key];
    // Alt with an arrow key is left to the browser, which may use it to go back or forward.
    if (!by || event.altKey) return;
    event.preventDefault();
    this.dropService(item, place + by);
    // The service is rendered in another group after the move, so its element is looked up by id
    // and focused only then. This allows several steps in a row by keyboard. The injector is
    // passed because an event handler runs outside an injection context.
    afterNextRender(() => document.getElementById(`service-${item.ServiceItemID}`)?.focus(), {
      injector: this.#injector,
    });
  }
}
