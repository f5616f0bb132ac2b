/*
 * Checks how an embedded control passes its state to a surrounding form that doesn't contain it.
 * `holdForm` links the two: errors and changes go from the control to the form, and a reset to
 * pristine goes back.
 */
import { Component, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';

import { holdForm } from './mistakes';

@Component({ selector: 'app-embedded', template: '' })
class EmbeddedComponent {
  readonly control = new FormControl('');

  constructor() {
    // Needs an injection context, so it is called in the constructor.
    holdForm(this.control);
  }
}

@Component({
  imports: [EmbeddedComponent, ReactiveFormsModule],
  template: '<form [formGroup]="form"><app-embedded /></form>',
})
class AroundComponent {
  /**
   * Has no controls, so its state can come only from the embedded one.
   */
  readonly form = new FormGroup({});
  readonly embedded = viewChild.required(EmbeddedComponent);
}

it('a form is changed by text in an embedded field that is no value yet', () => {
  const fixture = TestBed.createComponent(AroundComponent);
  fixture.detectChanges();
  const { form, embedded } = fixture.componentInstance;
  const { control } = embedded();
  control.setErrors({ required: true });
  expect([form.invalid, form.dirty]).toEqual([true, false]);
  control.markAsDirty();
  control.setErrors({ unpicked: true });
  expect([form.invalid, form.dirty]).toEqual([true, true]);
});

it('a saved form stays unchanged when an embedded field is emptied with it', () => {
  const fixture = TestBed.createComponent(AroundComponent);
  // The first render also starts the link from the form back to the control.
  fixture.detectChanges();
  const { form, embedded } = fixture.componentInstance;
  const { control } = embedded();
  control.markAsDirty();
  control.setValue('typed');
  expect(form.dirty).toBe(true);
  // This makes the control pristine too, so emptying it below doesn't mark the form as dirty
  // again.
  form.markAsPristine();
  control.setValue('');
  expect(form.dirty).toBe(false);
});
