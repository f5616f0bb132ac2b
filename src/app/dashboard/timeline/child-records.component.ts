/*
 * Loads the children of one stay together with the stays that can be added, and changes the link
 * between them. Adding and removing both go through `#setMaster()`, which sends the request, shows
 * a notice and loads the lists again. The lists aren't edited locally, so what is shown comes from
 * the server's latest reply.
 */
import { Component, computed, inject, input, type OnInit } from '@angular/core';
import { map } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { required } from '../../shared/forms/controls';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { buttonParts } from '../../shared/page/button-parts';
import { DashboardService } from '../dashboard.service';

/** The child stays of a master stay. Users can remove them and add others. */
@Component({
  selector: 'app-child-records',
  imports: [buttonParts, LoadFailureComponent, SelectFieldComponent],
  template: `
    <app-load-failure what="child records" [lists]="[info]" />
    @if (setChildren().length || childList().length) {
      <h4>Child Records</h4>
      @for (child of setChildren(); track child.value) {
        <div class="child">
          <button matIconButton [attr.aria-label]="'Remove ' + child.label" (click)="removeChildRecord(child.value)">
            <mat-icon svgIcon="cancel" />
          </button>
          {{ child.label }}
        </div>
      }
      @if (childList().length) {
        <form (submit)="$event.preventDefault(); setChildRecord()">
          <app-select-field
            multiple
            label="Add Child Record(s)"
            optionText="label"
            [control]="selectedChildId"
            [options]="childList()"
          />
          <button matButton="filled" [disabled]="selectedChildId.invalid">SUBMIT</button>
        </form>
      }
    }
  `,
  styles: `
    :host {
      min-width: 0;
    }
    h4 {
      margin: 1rem 0 0.25rem;
      padding-top: 0.75rem;
      border-top: 1px solid var(--mat-sys-outline-variant);
      font: var(--mat-sys-title-small);
    }
    .child {
      display: flex;
      align-items: center;
      gap: 0.25rem;
    }
    form {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      align-items: baseline;
      gap: 0.5rem;
      margin-top: 0.625rem;
    }
  `,
})
export class ChildRecordsComponent implements OnInit {
  readonly #dashboard = inject(DashboardService);
  readonly #notices = inject(NoticeService);

  readonly stayId = input.required<number>();

  /**
   * The reply is a single object, but `LoadedList` works with rows, so it is wrapped in an array
   * of one. The id is read at each load, not when the field is created.
   */
  protected readonly info = new LoadedList(() =>
    this.#dashboard.getChildList(this.stayId()).pipe(map((info) => [info])),
  );
  /**
   * Empty until the first reply has arrived, which hides the heading and the form.
   */
  protected readonly setChildren = computed(() => this.info.rows()[0]?.children ?? []);
  protected readonly childList = computed(() => this.info.rows()[0]?.search ?? []);
  protected readonly selectedChildId = required<number[]>();

  /**
   * A required input can't be read before Angular has set it, so loading waits until here.
   */
  ngOnInit(): void {
    this.info.load();
  }

  protected setChildRecord(): void {
    // The value can't be null here, because the submit button is disabled while the selection is
    // invalid.
    this.#setMaster(this.selectedChildId.value!, this.stayId(), 'Set Child Record(s)');
  }

  protected removeChildRecord(id: number): void {
    // A master of null detaches the child from this stay.
    this.#setMaster([id], null, 'Child Record Removed');
  }

  #setMaster(ids: number[], masterId: number | null, notice: string): void {
    this.#dashboard.setMasterGuest(ids, masterId).subscribe({
      next: () => {
        void this.#notices.show(notice);
        // The selection is reset only after adding. Removing a child leaves a selection that the
        // user hasn't submitted yet.
        if (masterId) this.selectedChildId.reset();
        this.info.load();
      },
      // After a failure the selection and both lists stay as they were, so the user can submit
      // again.
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
