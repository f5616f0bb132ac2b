/*
 * Checks how the service refreshes its placeholders: one request at a time, old entries kept until
 * an answer comes, and entered report values carried over. `setUp` replaces the server by
 * subjects, so each test decides when a request is answered or fails. The tests then read the
 * titles or report parameters from the service.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { ContentService } from './content.service';
import type { ContentMetadata, PlaceholderGroup, ReportValue } from './placeholder.model';

function setUp() {
  const requests: Subject<ContentMetadata>[] = [];
  // Appends a subject for each request and returns it, so the length of `requests` counts the
  // calls.
  const getURL = () => (requests[requests.length] = new Subject());
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL } },
      { provide: LoginService, useValue: { user: { customerId: 1 }, sessionEnded: new Subject() } },
    ],
  });
  const service = TestBed.inject(ContentService);
  const answer = (...values: PlaceholderGroup[]) => {
    // The clone gives each answer new objects, as parsed JSON would. Otherwise a value kept
    // between answers could come from the shared fixture rather than from the service.
    requests.at(-1)!.next({ placeholders: [{ title: 'Labels', values: structuredClone(values) }], conditions: [] });
    // Completing closes the subscription. Until then, `getAll` sends no further request.
    requests.at(-1)!.complete();
  };
  const offered = () => service.placeholders.flatMap(({ values }) => values!);
  return { service, requests, answer, offered, titles: () => offered().map(({ title }) => title) };
}

const view = { title: 'View', value: '[label.view]' };
const arrivals = (...buildings: string[]) => {
  const parametervalues = buildings.map((name) => ({ parametervalue: name, parametervaluename: name }));
  return { title: 'Arrivals', value: { reportId: 7, parameters: [{ reportparameterId: 1, parametervalues }] } };
};

describe('the placeholders for all texts', () => {
  it('are loaded again for each text, and the last ones stay until then', () => {
    const { service, requests, answer, titles } = setUp();
    service.getAll();
    service.getAll();
    // The second call was ignored because the first request is still open.
    expect(requests).toHaveLength(1);
    answer(view);
    service.getAll();
    expect(titles()).toEqual(['View']);
    answer(view, { title: 'Pet', value: '[label.pet]' });
    expect(titles()).toEqual(['View', 'Pet']);

    // The service logs the failed request, so the log is silenced here.
    vi.spyOn(console, 'error').mockReturnValue();
    service.getAll();
    requests.at(-1)!.error('Server away');
    expect(titles()).toEqual(['View', 'Pet']);
    service.getAll();
    answer({ ...view, title: 'Outlook' });
    expect(titles()).toEqual(['Outlook']);
  });

  it('keep the values that were entered for a report, also when it gets new choices', () => {
    const { service, answer, offered } = setUp();
    // Reads the parameter anew at each call. The report is the last entry in both answers,
    // although its index moves from 0 to 1.
    const parameter = () => (offered().at(-1)!.value as ReportValue).parameters![0]!;
    service.getAll();
    answer(arrivals('North') as PlaceholderGroup);
    parameter().selectedvalue = 'North';
    service.getAll();
    answer(view, arrivals('North', 'South') as PlaceholderGroup);
    expect(parameter()).toMatchObject({ selectedvalue: 'North', parametervalues: { length: 2 } });
  });
});
