import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { Subject } from 'rxjs';

import { UploadService, type UploadReply } from '../core/requests/upload.service';
import { NoticeService } from '../core/notices/notice.service';
import { ChatComposerComponent } from './chat-composer.component';
import { InternalChatService } from './internal-chat.service';

const note = new File(['x'], 'note.txt', { type: 'text/plain' });

/**
 * The drafts must be a signal, because the composer computes its text from them. Uploads share the
 * one `reply`, so a test settles it once at most.
 */
function setUp() {
  const reply = new Subject<UploadReply>();
  const drafts = signal<Record<number, string>>({});
  const keepDraft = (id: number, text: string) => drafts.update((before) => ({ ...before, [id]: text }));
  const chat = { drafts, keepDraft, sendTopicChat: vi.fn() };
  const notices = { failed: vi.fn() };
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [
      { provide: InternalChatService, useValue: chat },
      { provide: NoticeService, useValue: notices },
      { provide: UploadService, useValue: { uploadImage: () => reply } },
    ],
  });
  const fixture = TestBed.createComponent(ChatComposerComponent);
  fixture.componentRef.setInput('topicId', 4);
  return { composer: fixture.componentInstance, fixture, chat, notices, reply };
}

/**
 * The space at the end matters: the message is sent as "The plan", while the draft keeps "The plan
 * " until the upload has succeeded.
 */
function sendWithFile({ composer }: ReturnType<typeof setUp>) {
  composer.write('The plan ');
  composer.choose(note);
  composer.send();
}

test('a message is sent when its file is uploaded, and text typed meanwhile is kept', () => {
  const all = setUp();
  const { composer, chat, reply } = all;
  sendWithFile(all);
  expect(chat.sendTopicChat).not.toHaveBeenCalled();
  composer.write('The plan One more thing');
  reply.next({ fileName: 'note-1.txt' });
  // Completing ends the upload state. Without it, the second `send()` below would return early and
  // leave the text in place.
  reply.complete();
  expect(chat.sendTopicChat).toHaveBeenCalledWith(
    expect.objectContaining({ message: 'The plan', attachment: 'note-1.txt', communicationtopicId: 4 }),
  );
  expect([composer.text(), composer.file()]).toEqual(['One more thing', undefined]);
  composer.send();
  expect(composer.text()).toBe('');
});

test('a message is sent to its group, even if another group was opened or the page was left during the upload', () => {
  const all = setUp();
  const { composer, fixture, chat, reply } = all;
  sendWithFile(all);
  fixture.componentRef.setInput('topicId', 5);
  composer.write('For the others');
  fixture.destroy();
  reply.next({ fileName: 'note-1.txt' });
  expect(chat.sendTopicChat).toHaveBeenCalledWith(expect.objectContaining({ communicationtopicId: 4 }));
  // The draft of group 4 is emptied although the component was destroyed before the answer came.
  expect(chat.drafts()).toEqual({ 4: '', 5: 'For the others' });
});

test('a failed upload keeps the text and the file', () => {
  const all = setUp();
  const { composer, chat, notices, reply } = all;
  sendWithFile(all);
  reply.error('The disk is full');
  expect(notices.failed).toHaveBeenCalledWith('The disk is full');
  expect(chat.sendTopicChat).not.toHaveBeenCalled();
  // Nothing was sent, so the draft still has its last space, and the user can send again at once.
  expect([composer.text(), composer.file(), composer.uploading()]).toEqual(['The plan ', note, false]);
});
