import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  type OnInit,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { MatInput } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import { catchError, debounceTime, distinctUntilChanged, filter, of, startWith, switchMap } from 'rxjs';

import type { RecordForm } from '../record-form/record-form';
import { injectRecordLabels } from '../record-form/record-labels';
import { FindRecordsService, type FoundStay } from '../find-records.service';

/** Finds the parent stay of a new one by a part of the guest's name. */
@Component({
  selector: 'app-link-stay',
  imports: [MatInput, MatSelectModule, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ng-container [formGroup]="form()">
      <mat-form-field>
        <mat-label>{{ labels().guestName }}</mat-label>
        <input matInput type="search" formControlName="guestName" autocomplete="off" />
      </mat-form-field>
      <mat-form-field>
        <mat-label>{{ labels().masterguestinstanceId }}</mat-label>
        <mat-select formControlName="masterguestinstanceId" (selectionChange)="remember($event.value)">
          <mat-option [value]="null">None</mat-option>
          @for (stay of stays(); track stay.value) {
            <mat-option [value]="stay.value">{{ stay.label }}</mat-option>
          }
        </mat-select>
      </mat-form-field>
    </ng-container>
  `,
  styleUrl: '../record-form/record-fields.scss',
})
export class LinkStayComponent implements OnInit {
  readonly #destroyed = inject(DestroyRef);
  readonly #records = inject(FindRecordsService);

  readonly form = input.required<RecordForm>();
  readonly labels = injectRecordLabels();

  readonly #found = signal<FoundStay[]>([]);
  readonly #chosen = signal<FoundStay | undefined>(undefined);
  /** The chosen stay stays on the list, whatever is searched for next. */
  readonly stays = computed(() => {
    const chosen = this.#chosen();
    const others = this.#found().filter(({ value }) => value !== chosen?.value);
    return chosen ? [chosen, ...others] : others;
  });

  ngOnInit(): void {
    const { guestName, masterguestinstanceId } = this.form().controls;
    if (masterguestinstanceId.value)
      this.#chosen.set({ value: masterguestinstanceId.value, label: guestName.value ?? '' });
    // The stay that is copied may have a parent too.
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
          text?.trim() ? this.#records.guestSearch(text.trim(), true).pipe(catchError(() => of([]))) : of([]),
        ),
        takeUntilDestroyed(this.#destroyed),
      )
      .subscribe((stays) => {
        this.#found.set(stays);
        const chosen = stays.find(({ value }) => value === this.#chosen()?.value);
        if (chosen) this.#chosen.set(chosen);
      });
  }

  remember(id: number | null): void {
    this.#chosen.set(this.stays().find(({ value }) => value === id));
  }
}
