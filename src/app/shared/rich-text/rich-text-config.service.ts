import { inject, Injectable } from '@angular/core';
import type { RawEditorOptions } from 'hugerte';
import { firstValueFrom } from 'rxjs';

import { environment } from '../../../environments/environment';
import { UploadService } from '../../core/upload.service';
import { failureText } from '../../core/notices/failure-text';

/** The settings of every rich-text editor of the console. */
@Injectable({ providedIn: 'root' })
export class RichTextConfigService {
  readonly #upload = inject(UploadService);

  readonly editorSettings: RawEditorOptions = {
    plugins: 'lists link autoresize autolink code image table',
    toolbar:
      'undo redo | styles | bold italic underline | alignleft aligncenter alignright | table bullist numlist | image link | forecolor backcolor | code ',
    contextmenu: 'copy cut paste | styles | forecolor backcolor | link image table',
    // The look comes with the editor's own code.
    skin_url: 'default',
    content_css: 'default',
    statusbar: false,
    menubar: false,
    browser_spellcheck: true,
    // Its height from the start: until the text is measured, the editor would be as high as it likes.
    height: 240,
    min_height: 240,
    max_height: 700,
    mobile: { toolbar_mode: 'scrolling' },
    // Texts are read elsewhere too, in mails for example: addresses stay whole.
    convert_urls: false,
    // A mail brings its style sheet with its text.
    valid_children: '+body[style],+div[style]',
    // An "ü" is stored as it was typed.
    entity_encoding: 'raw',
    images_upload_handler: async (image) => {
      const file = new File([image.blob()], image.filename(), { type: image.blob().type });
      try {
        const { fileName } = await firstValueFrom(this.#upload.uploadImage(file));
        return environment.fileStorageUrl + fileName;
      } catch (failure) {
        // The editor shows the message and takes the picture out again.
        throw { message: failureText(failure), remove: true };
      }
    },
  };
}
