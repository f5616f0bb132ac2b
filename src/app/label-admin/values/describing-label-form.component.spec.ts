/*
 * Tests how the label form saves when the stored label has changed since it was opened. The
 * services are replaced by small objects, and the variable `stored` plays the server: assigning to
 * it is a colleague's change. The first save must stop with a warning, and the second must send a
 * merge of both changes.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { LabelAdminService } from '../../labels/label-admin.service';
import { type Label, LabelValueType } from '../../labels/label.model';
import { DialogStack } from '../../shared/dialogs/dialog-stack.service';
import { DescribingLabelFormComponent } from './describing-label-form.component';

const value = { tagvalueId: 1, valuename: 'North', active: 1, valueOrder: 0 };
const listed = {
  tagId: 5,
  tagName: 'Wing',
  placeholderident: 'wing',
  moduleId: [1],
  active: 1,
  tagValueTypeId: LabelValueType.list,
  values: [value],
} as Label;

it("warns before it overwrites a colleague's change of the same field, and keeps changes of other fields", async () => {
  let stored = listed;
  const saveAdditionalInfo = vi.fn((_request: object) => of([stored]));
  const service = {
    meta: {},
    customList: { rows: signal([]) },
    saveAdditionalInfo,
    // Reads `stored` at the time of the call, so the form gets the label as it is then and not as
    // it was at the start.
    getNewestLabel: () => of({ additionalInfo: [stored] }),
  };
  const user = { userId: 1 };
  TestBed.configureTestingModule({
    providers: [
      { provide: LabelAdminService, useValue: service },
      { provide: LoginService, useValue: { user, sessionEnded: new Subject() } },
      { provide: NoticeService, useValue: { failed: vi.fn() } },
      { provide: DialogStack, useValue: {} },
    ],
  });
  // The test needs only the class with its form and editor, so the template and its imports are
  // removed.
  TestBed.overrideComponent(DescribingLabelFormComponent, { set: { template: '', imports: [] } });
  const fixture = TestBed.createComponent(DescribingLabelFormComponent);
  for (const [name, given] of Object.entries({ label: listed, parentTag: 2, siblings: [] }))
    fixture.componentRef.setInput(name, given);
  await fixture.whenStable();
  const { editor, form, rows } = fixture.componentInstance;
  // Filling the form from the label must not count as a change. The one row belongs to the value
  // "North".
  expect([editor.changed(), rows.length]).toEqual([false, 1]);

  form.controls.tagName.setValue('Part');
  // The name now differs on both sides, "Part" here and "Side" there, which is the clash. The
  // value's name was changed only by the colleague.
  stored = { ...listed, tagName: 'Side', values: [{ ...value, valuename: 'South' }] };
  await editor.save();
  expect(editor.clashes()).not.toBe('');
  expect(saveAdditionalInfo).not.toHaveBeenCalled();

  // Nothing has changed since the warning, so saving again confirms the user's own name.
  await editor.save();
  const [entry] = (saveAdditionalInfo.mock.lastCall![0] as { additionalInfo: Label[] }).additionalInfo;
  // "Part" comes from the user and "South" from the colleague, although the form was opened with
  // "North".
  expect(entry).toMatchObject({ tagName: 'Part', values: [{ tagvalueId: 1, valuename: 'South' }] });
});
