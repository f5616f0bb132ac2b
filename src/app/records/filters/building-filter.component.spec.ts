/*
 * Checks how the building tree selects, clears, reports and shows buildings. Each test calls
 * `open()`, which creates the component while the reply with the buildings is still pending; the
 * test then decides when the buildings arrive or the request fails. Selections go through the
 * component's own methods, except in one test that clicks a rendered checkbox.
 */
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { NEVER, of, Subject } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import { BuildingFilterComponent } from './building-filter.component';
import type { BuildingTreeNode, GuestFilterMeta } from './filter-meta.model';

const node = (data: number, ...children: BuildingTreeNode[]): BuildingTreeNode => ({
  label: `Building ${data}`,
  data,
  children,
});
/** Two campuses. The first has a house with two wings. */
const buildingTags = [node(1, node(2, node(3), node(4)), node(5)), node(6, node(7))];

function open() {
  const reply = new Subject<GuestFilterMeta>();
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [
      {
        provide: AppServerService,
        useValue: { getURL: () => reply, query: () => of([{ tagvalueId: 99, valuename: 'Old Mill' }]) },
      },
      {
        provide: LoginService,
        useValue: { user: { customerId: 1 }, sessionStarted: NEVER, sessionEnded: NEVER },
      },
    ],
  });
  // The component requests its buildings in its constructor, so the providers must be in place
  // before this line, and `load()` or `fail()` must come after it: a `Subject` doesn't replay a
  // reply to a later subscriber.
  const fixture = TestBed.createComponent(BuildingFilterComponent);
  const filter = fixture.componentInstance;
  let reported: number[] | undefined;
  filter.registerOnChange((ids) => (reported = ids));
  const all = (nodes: BuildingTreeNode[]): BuildingTreeNode[] =>
    nodes.flatMap((each) => [each, ...all(each.children ?? [])]);
  // Returns the very object that the reply contains, because the component looks for the parents
  // of a node by identity, not by id.
  const find = (id: number) => all(buildingTags).find(({ data }) => data === id)!;
  return {
    fixture,
    filter,
    load: () => reply.next({ buildingTags }),
    fail: () => reply.error('Server away'),
    // Toggles the buildings one after the other and returns only the value that was reported last.
    toggle: (...ids: number[]) => {
      for (const id of ids) filter.toggleCheckedBuilding(find(id));
      return reported;
    },
    ticked: () => [...filter.ticked()],
    isHalf: (id: number) => filter.descendantsPartiallySelected(find(id)),
    reported: () => reported,
  };
}

it('selects a building together with all its parts, but not the campus above it', () => {
  const { load, toggle, isHalf } = open();
  load();
  expect(toggle(2)).toEqual([2, 3, 4]);
  expect([isHalf(1), isHalf(2), isHalf(6)]).toEqual([true, false, false]);
  expect(toggle(4)).toEqual([2, 3]);
  // Building 7 is added first, then 1 brings in itself, 4 and 5. The ids 2 and 3 keep their
  // places, because adding an id to a set again doesn't move it.
  expect(toggle(7, 1)).toEqual([2, 3, 7, 1, 4, 5]);
  expect(toggle(1)).toEqual([7]);
});

it('in a filter for rooms, clears a building when its last selected part is cleared', () => {
  const { fixture, load, toggle } = open();
  fixture.componentRef.setInput('forRooms', true);
  load();
  expect(toggle(1, 5)).toEqual([1, 2, 3, 4]);
  expect(toggle(3)).toEqual([1, 2, 4]);
  // Clearing 4 leaves house 2 without a selected part, so 2 is cleared, and then campus 1 as well,
  // since 3 and 5 are clear already.
  expect(toggle(4)).toEqual([]);
});

it('selects the buildings that the form has set before the list was loaded', () => {
  const { filter, load, toggle, ticked, reported } = open();
  filter.writeValue([7, 3]);
  load();
  expect(ticked()).toEqual([7, 3]);
  filter.writeValue(null);
  expect(ticked()).toEqual([7, 3]);
  // A value that the form sets is not reported back to the form.
  expect(reported()).toBeUndefined();
  expect(toggle(5)).toEqual([7, 3, 5]);
  filter.writeValue([]);
  expect(ticked()).toEqual([]);
});

it('shows a selected building that has been closed since, so that the user can clear it', async () => {
  const { fixture, filter, load, toggle, reported } = open();
  filter.writeValue([99]);
  load();
  await fixture.whenStable();
  expect(toggle(7)).toEqual([99, 7]);
  const boxes = [...(fixture.nativeElement as HTMLElement).querySelectorAll('mat-checkbox')];
  const former = boxes.find((box) => box.textContent.includes('Old Mill'))!;
  expect(former.querySelector('input')!.checked).toBe(true);
  former.querySelector('input')!.click();
  expect(reported()).toEqual([7]);
});

it('stays empty until the buildings are loaded', async () => {
  const { fixture, load } = open();
  await fixture.whenStable();
  const text = () => (fixture.nativeElement as HTMLElement).textContent.trim();
  expect(text()).toBe('');
  load();
  await fixture.whenStable();
  expect(text()).toContain('Building 6');
  // Both campuses start collapsed, because `spreads` is on by default and `opened` is then empty.
  expect(text()).not.toContain('Building 2');
});

it('shows an error when the buildings could not be loaded', async () => {
  const { fixture, fail } = open();
  fail();
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).textContent).toContain("The buildings couldn't be loaded");
});
