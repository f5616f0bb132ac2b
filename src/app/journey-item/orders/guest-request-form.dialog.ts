/*
 * Lets staff choose a service, tick its options and order it for the stay or contact in the
 * dialog's data. Choosing a service loads its options; the form's values, the loaded services and
 * the ticks are then combined into `order`. The template shows the price from that object and the
 * editor sends the same object, so what is shown and what is ordered agree. A confirmed order
 * closes the dialog with `true`.
 */
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { map, of } from 'rxjs';

import { notConfirmed } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { MoneyPipe } from '../../shared/money/money.pipe';
import { GuestRequestService } from './guest-request.service';
import {
  type ChosenService,
  isCharged,
  type OrderableOption,
  type OrderableService,
  orderValue,
} from './service-order.model';

/** Orders a service for a stay or a contact. Returns true if it was ordered. */
@Component({
  selector: 'app-guest-request-form',
  imports: [formParts, ListStateComponent, MoneyPipe],
  template: `
    <app-dialog heading="Guest Request" size="small">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          label="Service"
          optionValue="ServiceItemID"
          optionText="ServiceName"
          [options]="services"
          [control]="form.controls.serviceItemId"
          (chosen)="loadOptions()"
        />
        <app-fields-to-come [while]="services.loading() || (!!order() && options.loading())" />
        @if (order(); as order) {
          @if (order.hasOptions) {
            <app-list-state what="options" [list]="options">
              @for (option of order.options; track $index) {
                <div class="line">
                  <mat-checkbox [checked]="option.selected" (change)="tick($index, $event.checked)">{{
                    option.name
                  }}</mat-checkbox>
                  <span>{{ option.value | money }}</span>
                </div>
              }
            </app-list-state>
          }
          @if (order.ServiceName === 'Other') {
            <app-text-field label="Request Description" lines="8" [control]="form.controls.specialRequest" />
          } @else {
            <strong class="line"
              >Total <span>{{ orderValue(order) | money }}</span></strong
            >
          }
          @if (+orderValue(order)) {
            <p class="field-hint">{{ (isCharged(order) ? 'orderCharge' : 'taskCharge') | fieldHint }}</p>
          }
        }
      </form>
      <app-save-bar label="Submit" [editor]="editor" />
    </app-dialog>
  `,
  styles: `
    form {
      min-height: 25vh;
    }
    app-list-state {
      flex: none;
    }
    .line {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 1rem;
    }
  `,
})
export class GuestRequestFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #request = inject(GuestRequestService);
  readonly dialog = injectDialog<{ guestId: number | null; guestMasterId: number | null }, true>();

  /**
   * Functions of the model are repeated as fields because a template can only reach members of its
   * component.
   */
  readonly orderValue = orderValue;
  readonly isCharged = isCharged;
  readonly services = new LoadedList(() => this.#request.getServices(this.dialog.data.guestId));
  /**
   * A service without options gets an empty list at once, without a request to the server.
   */
  readonly options = new LoadedList<OrderableOption, [OrderableService]>(({ hasOptions, ServiceItemID }) =>
    hasOptions ? this.#request.getServiceOptions(ServiceItemID) : of([]),
  );
  /**
   * A writable copy of the loaded options that takes the ticks. It starts afresh when the rows
   * change, so ticks don't pass from one service to the next.
   */
  readonly #ticked = linkedSignal(() => this.options.rows());

  readonly form = new FormGroup({ serviceItemId: required<number>(), specialRequest: optional() });
  /**
   * Undefined until the form changes for the first time, hence the empty object in `order`.
   */
  readonly #values = toSignal(this.form.valueChanges);
  /**
   * Undefined until a chosen id is found among the loaded services. The description is included
   * only for the service "Other": text that was typed before switching to another service isn't
   * sent.
   */
  readonly order = computed((): ChosenService | undefined => {
    const { serviceItemId, specialRequest } = this.#values() ?? {};
    const service = this.services.rows().find(({ ServiceItemID }) => ServiceItemID === serviceItemId);
    return (
      service && { ...service, options: this.#ticked(), ...(service.ServiceName === 'Other' && { specialRequest }) }
    );
  });

  readonly editor = new Editor({
    form: this.form,
    // The editor must not save before a service is chosen, since `order()` is undefined until
    // then. The required control `serviceItemId` stands for this condition.
    save: () =>
      this.#request.sendRequest(this.order()!, this.dialog.data.guestId, this.dialog.data.guestMasterId).pipe(
        map(({ Result }) => {
          // The server can answer without an HTTP error and still not confirm the order. Throwing
          // turns such an answer into a failure of the stream, so that `saved` doesn't report it
          // as added.
          if (Result !== 'Success') throw new Error(notConfirmed);
        }),
      ),
    saved: () => {
      void this.#notices.show('Request Added');
      // The opener receives `true` only on this path.
      this.dialog.close(true);
    },
  });

  constructor() {
    this.services.load();
  }

  loadOptions(): void {
    // Clearing first keeps the options of the previous service from being shown and added to the
    // price while the new ones load.
    this.options.clear();
    this.options.load(this.order()!);
  }

  /**
   * Replaces one option in a new array, so that `order` and the total are computed again. With a
   * price of 20 and options of 5 and 3, ticking the first gives 20 + 5, shown from "25.00";
   * unticking it gives "20.00". The place is the index in the template's loop, which runs over the
   * same list.
   */
  tick(place: number, selected: boolean): void {
    this.#ticked.update((options) => options.with(place, { ...options[place]!, selected }));
  }
}
