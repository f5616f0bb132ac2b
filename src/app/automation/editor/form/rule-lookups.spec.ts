/*
 * Checks which standard fields a rule may use for its record set, with a stub in place of the
 * server.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';

import { AppServerService } from '../../../core/requests/app-server.service';
import { RecordSet } from '../../workflow-rule.model';
import { RuleLookups } from './rule-lookups';

it.each([
  [RecordSet.stay, ['Last Name', 'Arrival']],
  [RecordSet.contact, ['Last Name']],
])('a rule about record set %i offers the fields %j', (recordSet, expected) => {
  // The expected lists both leave out "Description", whose record set 3 neither case includes, so
  // the test also shows that fields are held back.
  const workflowenginefield = [
    { workflowenginefieldname: 'Last Name', workflowenginerecordId: RecordSet.contact },
    { workflowenginefieldname: 'Arrival', workflowenginerecordId: RecordSet.stay },
    { workflowenginefieldname: 'Description', workflowenginerecordId: 3 },
  ];
  // Creating RuleLookups also asks for the labels, so a path other than the metadata gets an empty
  // list.
  const getURL = (path: string) => of(path.endsWith('getMetadata') ? { workflowenginefield } : []);
  TestBed.configureTestingModule({ providers: [{ provide: AppServerService, useValue: { getURL } }] });
  // RuleLookups calls inject() while its fields are initialised, which throws outside an injection
  // context.
  const lookups = TestBed.runInInjectionContext(() => new RuleLookups(signal(1), signal(recordSet)));
  expect(lookups.workflowengineFieldList().map((field) => field.workflowenginefieldname)).toEqual(expected);
});
