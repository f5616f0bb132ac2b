import { Component, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';

import { LinkDirective } from './link.directive';

/** By the caption: what stands behind `routerLink`, and the address to which that leads from `/houses/7/rooms`. */
const links: [string, LinkDirective['routerLink'] extends () => infer Link ? Link : never, string | null][] = [
  ['an address', '/main/posts?of=2#last', '/main/posts?of=2#last'],
  ['an address in pieces', ['/main/records', 5, 'a/b c'], '/main/records/5/a%2Fb%20c'],
  ['a page below this one', 'new', '/houses/7/rooms/new'],
  ['a page beside this one', ['../types', 3], '/houses/7/types/3'],
  ['a page with a choice of its own', ['.', { day: '2026-01-02', none: undefined }], '/houses/7/rooms;day=2026-01-02'],
  ['another host', '//elsewhere.test/x', '/elsewhere.test/x'],
  ['nothing', null, null],
];

@Component({
  imports: [LinkDirective],
  template: `
    @for (link of links; track link) {
      <a [routerLink]="link[1]">{{ link[0] }}</a>
    }
    <a class="query" routerLink="/found" [queryParams]="{ text: 'a&b', none: null }">Search</a>
  `,
})
class RoomsPage {
  readonly links = links;
  readonly id = input<string>();
}

describe('a link to a page', () => {
  const open = async () => {
    TestBed.configureTestingModule({
      providers: [
        provideRouter([
          { path: 'houses/:id', children: [{ path: 'rooms', component: RoomsPage }] },
          { path: '**', component: RoomsPage },
        ]),
      ],
    });
    const harness = await RouterTestingHarness.create('/houses/7/rooms');
    const find = (selector: string) => harness.routeNativeElement!.querySelector<HTMLAnchorElement>(selector)!;
    return { harness, find, router: TestBed.inject(Router) };
  };

  it('leads where its address says, and into no other host', async () => {
    const { harness, find } = await open();
    const shown = [...harness.routeNativeElement!.querySelectorAll('a:not(.query)')];
    expect(shown.map((link) => [link.textContent, link.getAttribute('href')])).toEqual(
      links.map(([caption, , address]) => [caption, address]),
    );
    expect(find('.query').getAttribute('href')).toBe('/found?text=a%26b');
  });

  it('follows the page when that turns to another record', async () => {
    const { harness, find } = await open();
    const link = find('a:nth-of-type(3)');
    await harness.navigateByUrl('/houses/8/rooms');
    expect([link.isConnected, link.getAttribute('href')]).toEqual([true, '/houses/8/rooms/new']);
  });

  it('leaves a click with a key held to the browser', async () => {
    const { harness, find, router } = await open();
    const click = (init: MouseEventInit) => {
      const event = new MouseEvent('click', { bubbles: true, cancelable: true, ...init });
      // Nothing is to leave this page.
      addEventListener('click', (late) => late.preventDefault(), { once: true });
      let isTaken = false;
      harness.routeNativeElement!.addEventListener('click', () => (isTaken = event.defaultPrevented), { once: true });
      find('.query').dispatchEvent(event);
      return isTaken;
    };
    expect([click({ ctrlKey: true }), click({ button: 1 }), click({})]).toEqual([false, false, true]);
    await harness.fixture.whenStable();
    expect(router.url).toBe('/found?text=a%26b');
  });
});
