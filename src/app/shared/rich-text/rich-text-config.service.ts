import { inject, Injectable } from '@angular/core';
import type { RawEditorOptions } from 'hugerte';
import { firstValueFrom } from 'rxjs';

import { environment } from '../../../environments/environment';
import { UploadService } from '../../core/requests/upload.service';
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
    // The styles are part of the editor's chunk.
    skin_url: 'default',
    content_css: 'default',
    statusbar: false,
    menubar: false,
    browser_spellcheck: true,
    // A fixed first height. Otherwise the page would jump when the editor has measured its text.
    height: 240,
    min_height: 240,
    max_height: 700,
    mobile: { toolbar_mode: 'scrolling' },
    // Addresses stay complete, because the texts are also read outside of the console, in mails for example.
    convert_urls: false,
    // Mails contain style sheets in their text.
    valid_children: '+body[style],+div[style]',
    // Letters such as "ü" are stored as they are, not as HTML entities.
    entity_encoding: 'raw',
    images_upload_handler: async (image) => {
      const file = new File([image.blob()], image.filename(), { type: image.blob().type });
      try {
        const { fileName } = await firstValueFrom(this.#upload.uploadImage(file));
        return environment.fileStorageUrl + fileName;
      } catch (failure) {
        // The editor shows this message and removes the picture.
        throw { message: failureText(failure), remove: true };
      }
    },
  };
}
