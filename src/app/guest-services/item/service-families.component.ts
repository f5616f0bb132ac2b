/*
 * Shows which families a service belongs to and lets the user add or remove one. Two effects drive
 * it: the id of the service loads the linked families, and its type loads the families on offer.
 * Adding and deleting share one private method, which sends the request, shows the outcome and
 * renews the linked families. Without an id there is neither a table nor an add button, so the
 * choice simply stays in the control that was passed in.
 */
import { Component, effect, inject, input, untracked } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { finalize, map, type Observable, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { TableComponent } from '../../shared/lists/table.component';
import type { ServiceItemFamilyLink } from '../service.model';
import { ServicesService } from '../services.service';

/**
 * The families of a service. For a stored service, changes are saved at once. For a new one, only its first family can be
 * chosen.
 */
@Component({
  selector: 'service-families',
  imports: [LoadFailureComponent, MatButton, SelectFieldComponent, TableComponent],
  template: `
    <app-load-failure what="families" [lists]="[itemFamily]" />
    @if (itemFamily.rows().length) {
      <app-table class="small">
        <thead>
          <tr>
            <th>Family</th>
            <th class="row-actions"><span class="cdk-visually-hidden">Delete</span></th>
          </tr>
        </thead>
        <tbody>
          @for (link of itemFamily.rows(); track link.serviceFamilyId) {
            <tr>
              <td>{{ link.familyName }}</td>
              <td class="row-actions">
                <button matButton class="warn" type="button" (click)="deleteItemFamily(link)">Delete</button>
              </td>
            </tr>
          }
        </tbody>
      </app-table>
    }
    <div class="field-row">
      <app-select-field
        label="Family"
        none="None"
        optionText="title"
        [control]="control()"
        [options]="newServiceFamilyList"
      />
      @if (itemId(); as id) {
        <button matButton="tonal" class="beside" type="button" (click)="addItemFamily(id)">Add Family</button>
      }
    </div>
  `,
})
export class ServiceFamiliesComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ServicesService);

  /** The id of the service. Undefined for a new one. */
  readonly itemId = input<number>();
  readonly type = input.required<number>();
  /** The control with the chosen family. */
  readonly control = input.required<FormControl<number | null>>();

  readonly itemFamily = new LoadedList((id: number) => this.#service.fetchServiceItemFamiliesById(id));
  protected readonly newServiceFamilyList = new LoadedList((type: number) => this.#service.getNewServiceFamilies(type));

  constructor() {
    effect(() => {
      const id = this.itemId();
      if (id) this.itemFamily.load(id);
    });
    effect(() => {
      // The families of the previous type are dropped before the new ones arrive, so none of them
      // can be chosen in between. The clearing is untracked, so a signal that it reads can't make
      // this effect run again.
      untracked(() => this.newServiceFamilyList.clear());
      this.newServiceFamilyList.load(this.type());
    });
  }

  protected addItemFamily(serviceId: number): void {
    const serviceFamilyId = this.control().value;
    // An empty choice (null) and 0 are both refused here, before a request is built.
    if (!serviceFamilyId) return void this.#notices.show('Invalid data', 'Error');
    // The control is reset only once the server has accepted the family, so the choice survives an
    // error and can be sent again. The reply is reduced to its message, because `#change` shows a
    // text as the outcome.
    this.#change(
      this.#service.addFamilyToItem({ serviceId, serviceFamilyId }).pipe(
        tap(() => this.control().reset()),
        map(({ message }) => message),
      ),
    );
  }

  protected deleteItemFamily({ serviceFamilyId }: ServiceItemFamilyLink): void {
    this.#change(this.#service.removeFamilyFromItem(serviceFamilyId));
  }

  /** The list is reloaded after an error too, because a colleague may have removed the family, or only the reply was lost. */
  #change(request: Observable<string>): void {
    request.pipe(finalize(() => this.itemFamily.renew())).subscribe(this.#notices.outcome());
  }
}
