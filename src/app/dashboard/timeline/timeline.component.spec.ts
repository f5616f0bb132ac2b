/*
 * Runs the timeline with 200 rows and a fake dashboard service, and checks where the focus lands
 * after each key. The real row component is replaced by a plain template, so the test covers the
 * drawing of rows, the key handlers and the recycling directive, but not the look of a row. The
 * steps build on each other, because every key press starts from the element the previous one has
 * focused.
 */
import { CUSTOM_ELEMENTS_SCHEMA, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DateTime } from 'luxon';

import { TranslationService } from '../../core/translation.service';
import type { DashboardRow } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { RecycledRowsDirective } from './recycled-rows.directive';
import { TimelineComponent } from './timeline.component';

/**
 * The row index is shifted by 2 because the timeline subtracts 2 from this attribute to find the
 * row a key was pressed in. Two buttons per row make both ends of a row distinguishable.
 */
const template = `
  <app-dashboard-row *appRecycledRows="let row of viewportItems()" [attr.aria-rowindex]="row.index + 2">
    <button tabindex="-1">{{ row.layout.row.label }}</button><button tabindex="-1">{{ row.layout.row.label }} more</button>
  </app-dashboard-row>
`;

it('moves the focus by keyboard, also to rows that were not drawn yet, and keeps it after a reload', async () => {
  Element.prototype.scrollIntoView = vi.fn();
  const rows = signal(
    Array.from({ length: 200 }, (_, id): DashboardRow => ({ customerTabletid: id, label: `${id}`, items: [] })),
  );
  // The empty start position keeps the timeline at the top. Since nothing is stale, rows are drawn
  // without waiting for an answer.
  const dashboard = {
    roomList: { rows },
    isStale: () => false,
    roomViewFilter: signal({}),
    rooms: { rows },
    roomSearch: signal(''),
    now: signal(0),
    configurationObj: signal({}),
    condensedDashboard: signal(false),
    period: signal({ start: DateTime.utc(2031), periodLength: 7 }),
    startAt: {},
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: DashboardService, useValue: dashboard },
      { provide: TranslationService, useValue: { items: {} } },
    ],
  });
  // The schema lets the template use the row's tag without its component being imported.
  TestBed.overrideComponent(TimelineComponent, {
    set: { template, imports: [RecycledRowsDirective], schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  const fixture = TestBed.createComponent(TimelineComponent);
  const host = fixture.nativeElement as HTMLElement;
  // Elements can only take the focus while they are part of the document.
  document.body.append(host);
  await fixture.whenStable();
  const drawn = () => host.querySelectorAll('app-dashboard-row').length;
  // Until the timeline counts as painted, it draws only the rows in sight. The rows beyond them
  // follow after a timer, hence the wait for a higher number.
  const inSight = drawn();
  await vi.waitFor(() => expect(drawn()).toBeGreaterThan(inSight));
  host.querySelector('button')!.focus();
  // The event has to bubble, because the key handlers sit on the host of the timeline. A jump
  // moves the focus only after the next rendering, so the result is read once the fixture is
  // stable.
  const press = async (key: string, ctrlKey = false) => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true }));
    await fixture.whenStable();
    return document.activeElement!.textContent;
  };
  expect(await press('End')).toBe('0 more');
  expect(await press('Home')).toBe('0');
  // With Control, the distance is the height of all rows, so the jump ends at the last one, which
  // was not drawn before.
  expect(await press('End', true)).toBe('199');
  expect(Number(await press('PageUp'))).toBeLessThan(199);
  expect(await press('Home', true)).toBe('0');
  const reached = await press('PageDown');
  expect(Number(reached)).toBeGreaterThan(0);
  // A reload, after which the first unit is missing.
  rows.update(([, ...others]) => others);
  // Without the first unit, every other row moves up by one index. The focus has to stay with the
  // unit, not with the position.
  await fixture.whenStable();
  expect(document.activeElement!.textContent).toBe(reached);
});
