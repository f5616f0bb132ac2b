/*
 * Drives the upload field with a stubbed `UploadService`, so the replies are decided here. Most
 * tests use `setUp`, which connects the field to a form control by hand and records what
 * `uploaded` emits. As no form directive is involved there, validity can't be seen. The test with
 * `HostComponent` binds the field in a template for that, and ends uploads through subjects and
 * errors in a fixed order.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { type Observable, of, Subject, throwError } from 'rxjs';

import { environment } from '../../../environments/environment';
import { UploadService } from '../../core/requests/upload.service';
import { NoAnswer } from '../../core/notices/failure-text';
import { FileSelectUploadComponent } from './file-select-upload.component';

/**
 * The stored name differs from the chosen `plan.txt`, so an assertion can tell which of the two
 * the field shows or reports.
 */
const stored = { fileName: 'plan-1.PNG' };

/**
 * The default reply answers synchronously, so an upload has already ended when `choose()` returns.
 */
function setUp(inputs: Record<string, unknown>, reply = of(stored)) {
  // The component subscribes to `reachable` in its constructor, so the stub needs it even in tests
  // that never emit from it.
  const upload = { uploadImage: vi.fn(() => reply), uploadFile: vi.fn(() => reply), reachable: new Subject() };
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [{ provide: UploadService, useValue: upload }],
  });
  const fixture = TestBed.createComponent(FileSelectUploadComponent);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const field = fixture.componentInstance;
  const form = new FormControl<string | null>('old.txt');
  // The value is written before the callback is registered, in the way a form directive hands over
  // its initial value.
  field.writeValue(form.value);
  field.registerOnChange((value) => form.setValue(value));
  const emitted: unknown[] = [];
  field.uploaded.subscribe((value) => emitted.push(value));
  const choose = () =>
    field.chooseFrom({ files: [new File(['x'], 'plan.txt')], value: '' } as unknown as HTMLInputElement);
  return { fixture, field, form, emitted, upload, choose };
}

const address = environment.fileStorageUrl + stored.fileName;

// The last two columns are the form's value and what `uploaded` emits. They are equal for the full
// field, while the buttons report the name and emit the whole reply.
test.each([
  ['the full field', { fieldType: 'full', secureUpload: true }, 'uploadImage', address, address],
  [
    'the full field for names',
    { fieldType: 'full', fileNameOnly: true },
    'uploadImage',
    stored.fileName,
    stored.fileName,
  ],
  ['the buttons', { autoUpload: true }, 'uploadImage', stored.fileName, stored],
  ['the buttons for files', { autoUpload: true, uploadType: 'file' }, 'uploadFile', stored.fileName, stored],
] as const)('%s upload a chosen file and hand on its place', (_which, inputs, way, value, reply) => {
  const { field, form, emitted, upload, choose } = setUp(inputs);
  choose();
  expect(upload[way]).toHaveBeenCalledOnce();
  // The upload has ended, so `waits` is false and removing empties the form instead of bringing
  // back `old.txt`.
  field.remove();
  expect(emitted).toEqual([reply, null]);
  expect(form.value).toBeNull();
  // The removal has overwritten the first value, so a second choice is needed to check what an
  // upload reports.
  choose();
  expect(form.value).toBe(value);
});

// Both cases leave `choose` before it reports anything: the first because neither "full" nor
// `autoUpload` is set, the second because "video" isn't a known type, which also logs a warning.
test.each([{}, { autoUpload: true, uploadType: 'video' }])('nothing is uploaded by itself with %o', (inputs) => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { form, upload, choose } = setUp(inputs);
  choose();
  expect([upload.uploadImage, upload.uploadFile].flatMap(({ mock }) => mock.calls)).toEqual([]);
  expect(form.value).toBe('old.txt');
  expect(warn).toHaveBeenCalledTimes('uploadType' in inputs ? 1 : 0);
});

/**
 * The form directive registers the field as accessor and validator, so `control.valid` follows
 * `validate()`.
 */
@Component({
  imports: [FileSelectUploadComponent, ReactiveFormsModule],
  template: '<app-file-select-upload autoUpload [formControl]="control" />',
})
class HostComponent {
  readonly control = new FormControl('old.txt');
}

test('a chosen file holds the form until it is stored or removed', async () => {
  // Needed for the stubbed service. The choices below go through the host's own field.
  const { upload } = setUp({});
  const fixture = TestBed.createComponent(HostComponent);
  await fixture.whenStable();
  const { control } = fixture.componentInstance;
  const field = fixture.debugElement.query(({ name }) => name === 'app-file-select-upload')
    .componentInstance as FileSelectUploadComponent;
  const shown = () => [control.value, control.valid, field.fileName()];
  const choose = (answer: Observable<typeof stored>) => {
    // The answer counts for one upload. A repeated upload gets the default reply again and
    // succeeds.
    upload.uploadImage.mockReturnValueOnce(answer);
    field.chooseFrom({ files: [new File(['x'], 'plan.txt')], value: '' } as unknown as HTMLInputElement);
  };

  const answer = new Subject<typeof stored>();
  choose(answer);
  // The old value is reported again on choosing, which makes the control dirty and runs the
  // validator while the upload is still open.
  expect([...shown(), control.dirty]).toEqual(['old.txt', false, 'plan.txt', true]);
  answer.error('Too large');
  await fixture.whenStable();
  expect(shown()).toEqual(['old.txt', false, 'plan.txt']);
  expect((fixture.nativeElement as HTMLElement).textContent).toContain('Not uploaded: Too large');
  // The server has answered with a refusal, so a returning connection must not repeat the upload.
  upload.reachable.next(true);
  expect(upload.uploadImage).toHaveBeenCalledTimes(1);
  // The file was never stored, so removing it restores the previous value and makes the control
  // valid.
  field.remove();
  expect(shown()).toEqual(['old.txt', true, 'old.txt']);

  choose(throwError(() => new NoAnswer()));
  expect(shown()).toEqual(['old.txt', false, 'plan.txt']);
  // Without an answer the failure counts as lost, so this signal sends the file again. The form
  // gets the stored name, but the button keeps showing the user's `plan.txt`.
  upload.reachable.next(true);
  expect(shown()).toEqual([stored.fileName, true, 'plan.txt']);
});

// A bare name gets the storage address in front, and an http address stays as it is.
// `jpgtools.zip` merely contains "jpg". The last value ends in `.png`, but its scheme leaves it
// without an address.
test.each([
  ['plan.PNG', `${environment.fileStorageUrl}plan.PNG`, true],
  ['https://files.test/a.jpeg', 'https://files.test/a.jpeg', true],
  ['jpgtools.zip', `${environment.fileStorageUrl}jpgtools.zip`, false],
  ['javascript:alert(1)//.png', undefined, false],
])('the full field leads from %s to %s', async (value, link, picture) => {
  const { fixture, field } = setUp({ fieldType: 'full', tag: { tagId: 4, tagName: 'Plan' } });
  field.writeValue(value);
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  // Without a link the result is `undefined`, which is what the last row expects.
  expect(element.querySelector('a')?.href).toBe(link);
  expect(Boolean(element.querySelector('img'))).toBe(picture);
});
