/*
 * Checks two rules of timing: preloading stops at a failed import and goes on with the remaining
 * ones at the next call, and Escape closes a dialog only after it has been rendered.
 */
import { Component, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';

import { DialogStack } from './dialog-stack.service';
import { lazyDialog, preloadDialogs } from './dialogs';

it('after a failure, the other dialogs are preloaded on the next page', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const asked: string[] = [];
  for (const name of ['first', 'lost', 'third', 'last'])
    lazyDialog(() => {
      asked.push(name);
      return name === 'lost' ? Promise.reject(new Error('no connection')) : Promise.resolve({});
    });
  await preloadDialogs();
  expect(asked).toEqual(['first', 'lost']);
  // `lost` had left the queue before it failed, so only `third` and `last` were put back and it
  // isn't asked for again.
  await preloadDialogs();
  expect(asked).toEqual(['first', 'lost', 'third', 'last']);
});

it('a dialog ignores Escape until it is drawn', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  @Component({ template: 'Are you sure?' })
  class QuestionComponent {}
  // With the focus in a field, a dialog takes it later.
  const opener = document.body.appendChild(document.createElement('input'));
  const closed = vi.fn();
  const injector = TestBed.inject(EnvironmentInjector);
  const result = TestBed.inject(DialogStack).show(QuestionComponent, { injector, opener }).then(closed);
  const escape = () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  escape();
  TestBed.tick();
  // The tick resolves the promise that `skipUntil` waits for, but its callback runs a microtask
  // later. Without this line, the second Escape could be ignored too, and `await result` would
  // never end.
  await Promise.resolve();
  expect(closed).not.toHaveBeenCalled();
  expect(document.body.textContent).toContain('Are you sure?');
  escape();
  await result;
});
