import { Component, computed, DestroyRef, inject, input, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { AbstractControl } from '@angular/forms';
import { catchError, debounceTime, distinctUntilChanged, filter, of, startWith, switchMap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { revalidate } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import type { RecordForm } from '../record-form/record-form';
import { injectRecordLabels } from '../record-form/record-labels';
import { FindRecordsService, type FoundStay } from '../find-records.service';

/** Chooses the parent of a new stay, by a part of the guest's name. */
@Component({
  selector: 'app-link-stay',
  imports: [formParts],
  host: { class: 'field-row' },
  template: `
    <app-text-field type="search" [label]="labels().guestName" [control]="form().controls.guestName" />
    <app-select-field
      class="long"
      none="None"
      [label]="labels().masterguestinstanceId"
      [control]="form().controls.masterguestinstanceId"
      [options]="stays()"
      optionText="label"
      (chosen)="remember()"
    />
  `,
})
export class LinkStayComponent implements OnInit {
  readonly #destroyed = inject(DestroyRef);
  readonly #notices = inject(NoticeService);
  readonly #records = inject(FindRecordsService);

  readonly form = input.required<RecordForm>();
  readonly labels = injectRecordLabels();

  readonly #found = signal<FoundStay[]>([]);
  readonly #chosen = signal<FoundStay | undefined>(undefined);
  /** The search results. The chosen stay is always among them, so that a new search doesn't clear the field. */
  readonly stays = computed(() => {
    const chosen = this.#chosen();
    const others = this.#found().filter(({ value }) => value !== chosen?.value);
    return chosen ? [chosen, ...others] : others;
  });

  ngOnInit(): void {
    const failed = (failure: unknown) => {
      this.#notices.failed(failure);
      return of([]);
    };
    const { guestName, masterguestinstanceId } = this.form().controls;
    if (masterguestinstanceId.value)
      this.#chosen.set({ value: masterguestinstanceId.value, label: guestName.value ?? '' });
    // A search text without a choice is an error. Otherwise the stay would be created without the parent that the user wanted.
    guestName.addValidators(({ value }: AbstractControl<string | null>) =>
      value?.trim() && !masterguestinstanceId.value
        ? { unpicked: `Choose an entry under "${this.labels().masterguestinstanceId}", or clear this field` }
        : null,
    );
    masterguestinstanceId.valueChanges.pipe(takeUntilDestroyed(this.#destroyed)).subscribe(() => revalidate(guestName));
    // A copied stay can have a parent, which is not among the search results yet. So its name is loaded.
    masterguestinstanceId.valueChanges
      .pipe(
        filter((id) => id !== null && !this.stays().some(({ value }) => value === id)),
        switchMap((id) => this.#records.foundStay(id!).pipe(catchError(() => of(undefined)))),
        takeUntilDestroyed(this.#destroyed),
      )
      .subscribe((parent) => this.#chosen.set(parent));
    guestName.valueChanges
      .pipe(
        startWith(guestName.value),
        debounceTime(400),
        distinctUntilChanged(),
        switchMap((text) =>
          text?.trim() ? this.#records.guestSearch(text.trim(), true).pipe(catchError(failed)) : of([]),
        ),
        takeUntilDestroyed(this.#destroyed),
      )
      .subscribe((stays) => {
        this.#found.set(stays);
        const chosen = stays.find(({ value }) => value === this.#chosen()?.value);
        if (chosen) this.#chosen.set(chosen);
      });
  }

  remember(): void {
    const { guestName, masterguestinstanceId } = this.form().controls;
    const id = masterguestinstanceId.value;
    if (id === null) guestName.setValue('');
    this.#chosen.set(this.stays().find(({ value }) => value === id));
  }
}
