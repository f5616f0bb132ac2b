/*
 * Renders two select fields that share one list, fails the list's requests by hand and emits on a
 * fake `listening` stream to see how often the list is requested. Each request is a subject kept
 * in `requests`, so the length of that array counts the loads.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl } from '@angular/forms';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { Subject } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { SelectFieldComponent } from './select-field.component';

const requests: Subject<string[]>[] = [];

@Component({
  imports: [SelectFieldComponent],
  template: `
    @for (label of labels(); track label) {
      <app-select-field [label]="label" [control]="control" [options]="list" />
    }
  `,
})
class FormComponent {
  readonly labels = signal(['Vendor', 'Payee']);
  readonly control = new FormControl();
  /**
   * `push` returns the new length, so minus 1 gives the subject just added.
   */
  readonly list = new LoadedList(() => requests[requests.push(new Subject()) - 1]!);
}

it('loads a failed list again when the connection is back: once for all its fields, and only while one is shown', () => {
  const listening = new Subject<boolean>();
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [{ provide: AppServerService, useValue: { listening } }],
  });
  const fixture = TestBed.createComponent(FormComponent);
  const form = fixture.componentInstance;
  const fail = () => {
    // Only the newest request is still open. Rendering its failure draws a retry button in both
    // fields.
    requests.at(-1)!.error('Away');
    fixture.detectChanges();
  };
  form.list.load();
  fail();
  // The first connection, and the one after an interruption.
  for (const isAgain of [false, true]) {
    const before = requests.length;
    listening.next(isAgain);
    expect(requests).toHaveLength(before + 1);
    fail();
  }
  form.labels.set([]);
  fixture.detectChanges();
  listening.next(true);
  // The three are the first load and one retry for each pass of the loop. With no field left, the
  // last signal adds none.
  expect(requests).toHaveLength(3);
});
