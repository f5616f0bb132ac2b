/*
 * Sends addresses through `pathOf` and `visitOf` and compares the whole report. The first part
 * that starts with a number is the id, and its place decides whether a submodule is reported.
 */
import { pathOf, visitOf } from './visit';

describe('the report about a visited page', () => {
  it.each([
    ['/main/records/guest/123?x=1', { module: 'records', submodule: 'guest', action: null, id: '123' }],
    ['/main/task/123/tasklog', { module: 'task', submodule: null, action: 'tasklog', id: '123' }],
    ['/main/records/5/list', { module: 'records', submodule: null, action: 'list', id: '5' }],
    ['/main/manage/rooms/edit/42abc;tab=2', { module: 'manage', submodule: 'rooms', action: 'edit', id: '42abc' }],
    ['/main/dashboard', { module: 'dashboard', submodule: undefined, action: null, id: null }],
  ])('for %s contains %j', (address, expected) => {
    // `toEqual` tells null from undefined, so the two kinds of missing submodule stay distinct.
    expect(visitOf(pathOf(address))).toEqual({ url: pathOf(address), ...expected });
  });

  it("isn't sent for the pages of child records", () => {
    expect(visitOf('/main/records/child/55')).toBeUndefined();
  });
});
