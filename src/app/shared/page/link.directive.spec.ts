/*
 * Tests `LinkDirective` with a rendered link, dispatched mouse events and a router that accepts
 * each address.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';

import { LinkDirective } from './link.directive';

@Component({ imports: [LinkDirective], template: `<a appLink="/found?text=a%26b">Search</a>` })
class SearchComponent {}

it('follows a plain click, and leaves one with a key held to the browser', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: SearchComponent }])] });
  const fixture = TestBed.createComponent(SearchComponent);
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  const click = (init: MouseEventInit) => {
    let isTaken = false;
    const note = (event: Event) => {
      isTaken = event.defaultPrevented;
      // Nothing is to leave this page.
      event.preventDefault();
    };
    // On the link's parent, so that the bubbling event gets here after the directive has handled
    // it. Dispatching is synchronous, so `isTaken` is set before the return.
    element.addEventListener('click', note, { once: true });
    element.querySelector('a')!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...init }));
    return isTaken;
  };
  // The plain click comes last because it starts the navigation checked below.
  expect([click({ ctrlKey: true }), click({ button: 1 }), click({})]).toEqual([false, false, true]);
  await fixture.whenStable();
  // `%26` must stay encoded: as `&`, it would end the parameter after "a".
  expect(TestBed.inject(Router).url).toBe('/found?text=a%26b');
});
