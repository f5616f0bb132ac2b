/*
 * Connects the shared picker to the search for service items. The template passes this component
 * itself as the picker, `search` loads `list` with the given text, and `choiceOf` converts a
 * result into the id and text of a choice.
 */
import { Component, inject } from '@angular/core';

import { LoadedList } from '../../core/requests/loaded-list';
import { Picker } from '../../shared/pickers/picker';
import { PickerComponent } from '../../shared/pickers/picker.component';
import type { SearchOption } from '../invoice-item.model';
import { InvoicesService } from '../invoices.service';

/** Selects a product or service. The server searches by a part of the name. */
@Component({
  selector: 'app-service-item-select',
  imports: [PickerComponent],
  template: `<app-picker label="Service Item" [picker]="this" />`,
})
export class ServiceItemSelectComponent extends Picker<SearchOption> {
  readonly #service = inject(InvoicesService);
  /**
   * Holds the results of the latest `load`, which passes its text on to the server.
   */
  readonly list = new LoadedList((text: string) => this.#service.searchServiceItems(text));

  protected choiceOf({ value, label }: SearchOption) {
    return { id: value, text: label };
  }

  protected override search(text: string): void {
    this.list.load(text);
  }
}
