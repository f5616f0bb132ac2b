/*
 * Runs the real editor inside the form control, and the upload handler on its own. The first test
 * follows one text through the control: it is written before the editor exists, shown once the
 * editor starts, changed there and reported back. Only the upload and the browser's sight of the
 * field are stubbed, so the test decides when loading begins.
 */
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';

import { environment } from '../../../environments/environment';
import { UploadService } from '../../core/requests/upload.service';
import { RichTextConfigService } from './rich-text-config.service';
import { RichTextComponent } from './rich-text.component';

const uploadImage = vi.fn();
beforeEach(() =>
  TestBed.configureTestingModule({ providers: [{ provide: UploadService, useValue: { uploadImage } }] }),
);

test('a form can set the text of the editor, is told about changes and can lock the editor', async () => {
  let comeNear: (entries: { isIntersecting: boolean }[]) => void = () => undefined;
  // An ordinary function, because the component calls it with `new`, which an arrow function
  // doesn't allow. The returned object takes the place of the observer.
  const sight = function (tell: typeof comeNear) {
    comeNear = tell;
    return { observe() {}, disconnect() {} };
  };
  vi.stubGlobal('IntersectionObserver', sight);
  const { hugerte } = await import('./editor-library');
  const fixture = TestBed.createComponent(RichTextComponent);
  const field = fixture.componentInstance;
  const reported: string[] = [];
  field.writeValue('<p>Dear <strong>guest</strong></p>');
  field.registerOnChange((html) => reported.push(html));
  // The editor lives in an iframe, and an iframe loads only while it is attached to the document.
  document.body.append(fixture.nativeElement as HTMLElement);
  await fixture.whenStable();
  // The component must keep waiting after this call. It looks at the last entry only, so the next
  // call, which ends with true, starts the editor.
  comeNear([{ isIntersecting: false }]);
  // A busy page hears of both at once.
  comeNear([{ isIntersecting: false }, { isIntersecting: true }]);
  await vi.waitFor(() => expect(hugerte.activeEditor?.initialized).toBe(true), 20_000);
  const editor = hugerte.activeEditor!;

  expect(editor.getContent()).toBe('<p>Dear <strong>guest</strong></p>');
  // `transact` adds an undo level, which fires the `change` event that the component listens to.
  // `setContent` alone would report nothing.
  editor.undoManager.transact(() => editor.setContent('<p>Dear guests</p>'));
  expect(reported).toEqual(['<p>Dear guests</p>']);
  const mail = '<style>p { color: red; }</style>\n<p>Dear guests</p>';
  editor.undoManager.transact(() => editor.setContent(mail));
  expect(reported.at(-1)).toBe(mail);
  // A whole document can't stand inside the editor's body. `bodyAsPart` leaves the style sheet and
  // a `div` with the style of the body, hence the `div p` below.
  field.writeValue(
    `<html><head><style>p { color: red; }</style></head><body style="color: blue;"><p>Dear</p></body></html>`,
  );
  editor.undoManager.transact(() => editor.dom.setHTML(editor.dom.select('div p')[0]!, 'Dear Ann'));
  expect(reported.at(-1)).toBe('<style>p { color: red; }</style>\n<div style="color: blue;">\n<p>Dear Ann</p>\n</div>');
  field.setDisabledState(true);
  expect(editor.mode.isReadOnly()).toBe(true);
  fixture.destroy();
  expect(editor.removed).toBe(true);
}, 30_000);

test('a pasted picture ends in the file store, or the editor hears why not', async () => {
  const upload = TestBed.inject(RichTextConfigService).editorSettings.images_upload_handler!;
  const picture = { blob: () => new Blob(['x'], { type: 'image/png' }), filename: () => 'image.png' } as never;
  // The first upload succeeds and the second fails, so the order of the two `upload` calls below
  // matters.
  uploadImage.mockReturnValueOnce(of({ fileName: 'pool.png' })).mockReturnValueOnce(throwError(() => 'Too large'));
  expect(await upload(picture, () => undefined)).toBe(`${environment.fileStorageUrl}pool.png`);
  expect(uploadImage.mock.lastCall).toMatchObject([{ name: 'image.png', type: 'image/png' }]);
  await expect(upload(picture, () => undefined)).rejects.toEqual({ message: 'Too large', remove: true });
});
